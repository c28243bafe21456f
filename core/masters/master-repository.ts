import type {
  Master,
  MasterChanges,
  MasterInput,
  MasterSearchInput,
  MasterType,
  MasterUsage,
} from '#common/catalogue/master';
import { optionalText } from '#common/plain-values';
import { queryAll } from '#core/database/connection';
import { IdentityService } from '#core/identity/identity-service';
import { singleInstance } from '#core/platform/single-instance';
import { BaseRepository } from '#core/repositories/base-repository';
import { toEnvelope, type EnvelopeRow } from '#core/repositories/envelope-row';
import { flag, ifPresent, presentColumns } from '#core/repositories/field-rules';
import { containsPattern, listLimit } from '#core/repositories/list-search';
import { assertTypeRules, assertUniqueMasterName, displayOrder, masterName } from './master-checks.ts';
import { countMasterReferences, deleteMasterReferences, insertMasterReference } from './master-references.ts';

interface MasterColumns {
  master_type: MasterType;
  code: string;
  name: string;
  description: string | null;
  short_name: string | null;
  color_hex: string | null;
  display_order: number;
  decimal_allowed: number;
  is_active: number;
}

type MasterRow = MasterColumns & EnvelopeRow;
type NewMaster = MasterInput & { code: string };

export class MasterRepository extends BaseRepository<Master, MasterColumns, NewMaster, MasterChanges> {
  constructor() {
    super('masters', 'MASTER');
  }

  static getInstance(): MasterRepository {
    return singleInstance(MasterRepository);
  }

  /** The code is issued before the write, and stays spent should the write fail. */
  createMaster(input: MasterInput, userId: string | null = null, deviceId: string | null = null): Master {
    const repeated = this.findRepeated(input);
    if (repeated) {
      return this.updateMaster(repeated.id, input, repeated.version, userId, deviceId);
    }
    const name = masterName(input.name);
    assertTypeRules(input.masterType, input);
    assertUniqueMasterName(input.masterType, name, null);
    const code = IdentityService.getInstance().generate(input.masterType).formattedValue;
    return this.create({ ...input, code }, { newId: input.newId, userId, deviceId });
  }

  updateMaster(
    id: string,
    input: MasterChanges,
    expectedVersion: number,
    userId: string | null = null,
    deviceId: string | null = null,
  ): Master {
    const { masterType } = this.requireById(id);
    if (input.name !== undefined) {
      assertUniqueMasterName(masterType, masterName(input.name), id);
    }
    assertTypeRules(masterType, input);
    return this.update(id, input, expectedVersion, { userId, deviceId });
  }

  search(input: MasterSearchInput): Master[] {
    const rows = queryAll<MasterRow>(
      `SELECT *
         FROM masters
        WHERE master_type = @masterType
          AND is_deleted = 0
          AND (@includeInactive OR is_active = 1)
          AND (@pattern IS NULL OR name LIKE @pattern OR code LIKE @pattern OR short_name LIKE @pattern)
        ORDER BY display_order, name COLLATE NOCASE
        LIMIT @limit`,
      {
        masterType: input.masterType,
        includeInactive: flag(input.includeInactive),
        pattern: containsPattern(input.query),
        limit: listLimit(input.limit),
      },
    );
    return rows.map((row) => this.mapRowToEntity(row));
  }

  getUsage(id: string): MasterUsage {
    this.requireById(id, true);
    const usageCount = countMasterReferences(id);
    return { masterId: id, usageCount, canDelete: usageCount === 0 };
  }

  deleteMaster(
    id: string,
    expectedVersion: number,
    userId: string | null = null,
    deviceId: string | null = null,
  ): Master {
    const { usageCount } = this.getUsage(id);
    if (usageCount > 0) {
      throw new Error(
        `This master cannot be deleted because it is used by ${usageCount} record(s). Deactivate it instead.`,
      );
    }
    return this.softDelete(id, expectedVersion, { userId, deviceId });
  }

  addReference(masterId: string, entityType: string, entityId: string, fieldName: string): void {
    this.requireById(masterId);
    insertMasterReference(masterId, entityType, entityId, fieldName);
  }

  removeReferencesForEntity(entityType: string, entityId: string): void {
    deleteMasterReferences(entityType, entityId);
  }

  protected mapCreateInputToRow(input: NewMaster): MasterColumns {
    return {
      master_type: input.masterType,
      code: input.code,
      name: masterName(input.name),
      description: optionalText(input.description),
      short_name: optionalText(input.shortName),
      color_hex: input.masterType === 'COLOR' ? optionalText(input.colorHex?.toUpperCase()) : null,
      display_order: displayOrder(input.displayOrder ?? 0),
      decimal_allowed: flag(input.masterType === 'UNIT' && input.decimalAllowed),
      is_active: flag(input.isActive !== false),
    };
  }

  protected mapUpdateInputToRow(input: MasterChanges): Partial<MasterColumns> {
    return presentColumns<Omit<MasterColumns, 'master_type' | 'code'>>({
      name: ifPresent(input.name, masterName),
      description: ifPresent(input.description, optionalText),
      short_name: ifPresent(input.shortName, optionalText),
      color_hex: ifPresent(input.colorHex, (colorHex) => optionalText(colorHex?.toUpperCase())),
      display_order: ifPresent(input.displayOrder, displayOrder),
      decimal_allowed: ifPresent(input.decimalAllowed, flag),
      is_active: ifPresent(input.isActive, flag),
    });
  }

  protected mapRowToEntity(row: MasterRow): Master {
    return {
      masterType: row.master_type,
      code: row.code,
      name: row.name,
      description: row.description,
      shortName: row.short_name,
      colorHex: row.color_hex,
      displayOrder: row.display_order,
      decimalAllowed: row.decimal_allowed === 1,
      isActive: row.is_active === 1,
      ...toEnvelope(row),
    };
  }
}
