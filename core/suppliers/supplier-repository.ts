import { randomUUID } from 'node:crypto';
import type {
  Supplier,
  SupplierChanges,
  SupplierInput,
  SupplierPayment,
  SupplierPaymentInput,
  SupplierPaymentResult,
  SupplierSearchInput,
  SupplierUsage,
} from '#common/catalogue/supplier';
import { roundMoney } from '#common/money';
import { execute, queryAll, queryValue, transaction, updateRow } from '#core/database/connection';
import { IdentityService } from '#core/identity/identity-service';
import { singleInstance } from '#core/platform/single-instance';
import { BaseRepository } from '#core/repositories/base-repository';
import { flag, roundedAmount } from '#core/repositories/field-rules';
import { containsPattern, listLimit } from '#core/repositories/list-search';
import { validateNewSupplier, validateSupplierChanges } from './supplier-checks.ts';
import { hasLedgerTransactions, postLedgerEntry, readBalance, readBalances } from './supplier-ledger.ts';
import { readPayments, recordPayment } from './supplier-payments.ts';
import {
  changedSupplierColumns,
  newSupplierColumns,
  toSupplier,
  type NewSupplier,
  type SupplierColumns,
  type SupplierRow,
} from './supplier-row.ts';

export class SupplierRepository extends BaseRepository<Supplier, SupplierColumns, NewSupplier, SupplierChanges> {
  constructor() {
    super('suppliers', 'SUPPLIER');
  }

  static getInstance(): SupplierRepository {
    return singleInstance(SupplierRepository);
  }

  createSupplier(input: SupplierInput, userId: string | null = null, deviceId: string | null = null): Supplier {
    const repeated = this.findRepeated(input);
    if (repeated) {
      return transaction(() => {
        correctOpeningBalance(repeated, input);
        return this.updateSupplier(repeated.id, input, repeated.version, userId, deviceId);
      });
    }
    validateNewSupplier(input);
    return transaction(() => {
      const supplierCode = IdentityService.getInstance().generate('SUPPLIER').formattedValue;
      const supplier = this.create({ ...input, supplierCode }, { newId: input.newId, userId, deviceId });
      if (supplier.openingBalance !== 0) {
        postOpeningBalance(supplier, supplier.openingBalance);
      }
      return this.requireById(supplier.id);
    });
  }

  updateSupplier(
    id: string,
    input: SupplierChanges,
    expectedVersion: number,
    userId: string | null = null,
    deviceId: string | null = null,
  ): Supplier {
    this.requireById(id);
    validateSupplierChanges(id, input);
    return transaction(() => {
      const supplier = this.update(id, input, expectedVersion, { userId, deviceId });
      if (input.supplierName !== undefined) {
        copyNameToPurchases(supplier);
      }
      return supplier;
    });
  }

  search(input: SupplierSearchInput = {}): Supplier[] {
    const rows = queryAll<SupplierRow>(
      `SELECT *
         FROM suppliers
        WHERE is_deleted = 0
          AND (@includeInactive OR is_active = 1)
          AND (@pattern IS NULL
               OR supplier_name LIKE @pattern
               OR supplier_code LIKE @pattern
               OR contact_person LIKE @pattern
               OR phone LIKE @pattern
               OR whatsapp_number LIKE @pattern
               OR gstin LIKE @pattern)
        ORDER BY supplier_name COLLATE NOCASE
        LIMIT @limit`,
      {
        includeInactive: flag(input.includeInactive),
        pattern: containsPattern(input.query),
        limit: listLimit(input.limit),
      },
    );
    const balances = readBalances(rows.map((row) => row.id));
    return rows.map((row) => toSupplier(row, balances.get(row.id) ?? 0));
  }

  getUsage(id: string): SupplierUsage {
    this.requireById(id, true);
    const usageCount = queryValue<number>('SELECT COUNT(*) FROM supplier_references WHERE supplier_id = ?', [id]) ?? 0;
    return { supplierId: id, usageCount, canDelete: usageCount === 0 };
  }

  deleteSupplier(
    id: string,
    expectedVersion: number,
    userId: string | null = null,
    deviceId: string | null = null,
  ): Supplier {
    const { usageCount } = this.getUsage(id);
    if (usageCount > 0) {
      throw new Error(
        `This supplier cannot be deleted because it is used by ${usageCount} record(s). Deactivate it instead.`,
      );
    }
    if (hasLedgerTransactions(id)) {
      throw new Error('This supplier cannot be deleted because ledger transactions exist. Deactivate it instead.');
    }
    return this.softDelete(id, expectedVersion, { userId, deviceId });
  }

  getCurrentBalance(id: string): number {
    return readBalance(id);
  }

  createPayment(input: SupplierPaymentInput, userId: string | null = null): SupplierPaymentResult {
    return recordPayment(this.requireById(input.supplierId), input, userId);
  }

  listPayments(id: string): SupplierPayment[] {
    this.requireById(id, true);
    return readPayments(id);
  }

  addReference(supplierId: string, entityType: string, entityId: string, fieldName: string): void {
    this.requireById(supplierId);
    execute(
      `INSERT OR IGNORE INTO supplier_references (id, supplier_id, entity_type, entity_id, field_name, created_at)
       VALUES (?, ?, ?, ?, ?, ?)`,
      [randomUUID(), supplierId, entityType, entityId, fieldName, Date.now()],
    );
  }

  removeReferencesForEntity(entityType: string, entityId: string): void {
    execute('DELETE FROM supplier_references WHERE entity_type = ? AND entity_id = ?', [entityType, entityId]);
  }

  protected mapCreateInputToRow(input: NewSupplier): SupplierColumns {
    return newSupplierColumns(input);
  }

  protected mapUpdateInputToRow(input: SupplierChanges): Partial<SupplierColumns> {
    return changedSupplierColumns(input);
  }

  protected mapRowToEntity(row: SupplierRow): Supplier {
    return toSupplier(row, readBalance(row.id));
  }
}

/** The form that made the supplier may correct the balance. The ledger only grows, so it gets the difference. */
function correctOpeningBalance(supplier: Supplier, input: SupplierInput): void {
  const openingBalance = roundedAmount(input.openingBalance ?? 0, 'Opening balance');
  const difference = roundMoney(openingBalance - supplier.openingBalance);
  if (difference !== 0) {
    updateRow('suppliers', supplier.id, { opening_balance: openingBalance });
    postOpeningBalance(supplier, difference);
  }
}

function postOpeningBalance(supplier: Supplier, amount: number): void {
  postLedgerEntry({
    supplierId: supplier.id,
    type: 'OPENING_BALANCE',
    referenceId: supplier.id,
    referenceCode: null,
    date: supplier.createdAt,
    debit: Math.max(amount, 0),
    credit: Math.max(-amount, 0),
    description: 'Supplier opening balance',
    createdAt: supplier.createdAt,
    createdBy: supplier.createdBy,
  });
}

/** The purchases keep their versions, so a draft that is open somewhere can still be saved. */
function copyNameToPurchases(supplier: Supplier): void {
  execute(
    `UPDATE purchases
        SET supplier_name = ?, updated_at = ?, sync_status = 'PENDING'
      WHERE supplier_id = ? AND is_deleted = 0`,
    [supplier.supplierName, supplier.updatedAt, supplier.id],
  );
}
