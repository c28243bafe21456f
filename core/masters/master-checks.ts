import type { MasterChanges, MasterType } from '#common/catalogue/master';
import { trimmedText } from '#common/plain-values';
import { queryOne } from '#core/database/connection';
import { requiredText } from '#core/repositories/field-rules';

export function masterName(name: string): string {
  return requiredText(name, 'Name', 120);
}

export function assertTypeRules(masterType: MasterType, input: MasterChanges): void {
  const colorHex = trimmedText(input.colorHex);
  if (masterType === 'COLOR' && colorHex && !/^#[0-9a-f]{6}$/i.test(colorHex)) {
    throw new Error('Color hex must use the format #RRGGBB.');
  }
  if (masterType === 'UNIT' && trimmedText(input.shortName).length > 12) {
    throw new Error('Unit short name cannot exceed 12 characters.');
  }
}

export function assertUniqueMasterName(masterType: MasterType, name: string, ownId: string | null): void {
  const other = queryOne(
    'SELECT 1 FROM masters WHERE master_type = ? AND name = ? COLLATE NOCASE AND is_deleted = 0 AND id IS NOT ?',
    [masterType, name, ownId],
  );
  if (other) {
    throw new Error(`${masterTypeWord(masterType)} "${name}" already exists.`);
  }
}

export function displayOrder(value: number): number {
  if (!Number.isInteger(value) || value < 0) {
    throw new Error('Display order must be a positive whole number.');
  }
  return value;
}

/** "CATEGORY" reads "Category" in a message. */
export function masterTypeWord(masterType: MasterType): string {
  return masterType.charAt(0) + masterType.slice(1).toLowerCase();
}
