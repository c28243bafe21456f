import { randomUUID } from 'node:crypto';
import { roundMoney } from '#common/money';
import { insertRow, queryAll, queryOne } from '#core/database/connection';

const REFERENCE_TYPES = { OPENING_BALANCE: 'SUPPLIER', PURCHASE: 'PURCHASE', PAYMENT: 'SUPPLIER_PAYMENT' } as const;

type LedgerEntryType = keyof typeof REFERENCE_TYPES;

/** A debit raises what the shop owes the supplier and a credit lowers it. */
interface LedgerEntry {
  supplierId: string;
  type: LedgerEntryType;
  referenceId: string;
  referenceCode: string | null;
  date: number;
  debit: number;
  credit: number;
  description: string;
  createdAt: number;
  createdBy: string | null;
}

export function postLedgerEntry(entry: LedgerEntry): void {
  insertRow('supplier_ledger', {
    id: randomUUID(),
    supplier_id: entry.supplierId,
    transaction_type: entry.type,
    reference_type: REFERENCE_TYPES[entry.type],
    reference_id: entry.referenceId,
    reference_code: entry.referenceCode,
    transaction_date: entry.date,
    debit_amount: entry.debit,
    credit_amount: entry.credit,
    description: entry.description,
    created_at: entry.createdAt,
    created_by: entry.createdBy,
    sync_status: 'PENDING',
  });
}

export function hasLedgerEntry(type: LedgerEntryType, referenceId: string): boolean {
  const entry = queryOne(
    'SELECT 1 FROM supplier_ledger WHERE reference_type = ? AND reference_id = ? AND transaction_type = ?',
    [REFERENCE_TYPES[type], referenceId, type],
  );
  return entry !== undefined;
}

/** Whether anything but an opening balance was ever posted for the supplier. */
export function hasLedgerTransactions(supplierId: string): boolean {
  const entry = queryOne(
    `SELECT 1 FROM supplier_ledger WHERE supplier_id = ? AND transaction_type <> 'OPENING_BALANCE'`,
    [supplierId],
  );
  return entry !== undefined;
}

/** The balances by supplier id. A supplier without ledger rows is left out. */
export function readBalances(supplierIds: string[]): Map<string, number> {
  const rows = queryAll<{ supplierId: string; balance: number }>(
    `SELECT supplier_id AS supplierId, SUM(debit_amount - credit_amount) AS balance
       FROM supplier_ledger
      WHERE supplier_id IN (SELECT value FROM json_each(?))
      GROUP BY supplier_id`,
    [JSON.stringify(supplierIds)],
  );
  // Adding 0 turns the negative zero of a settled account into a plain one.
  return new Map(rows.map((row) => [row.supplierId, roundMoney(row.balance) + 0]));
}

export function readBalance(supplierId: string): number {
  return readBalances([supplierId]).get(supplierId) ?? 0;
}
