import type { NewRecord } from '../record-envelope.ts';

export type ExpenseStatus = 'ACTIVE' | 'CANCELLED';

export interface ExpenseRow {
  id: string;
  expense_number: string;
  expense_type_master_id: string | null;
  expense_type_name: string;
  amount: number;
  payment_mode: string;
  notes: string | null;
  source: 'MANUAL' | 'POS_CASH_OUT';
  /** The cash-out that took the money from the till. An expense that has one cannot be edited. */
  cash_movement_id: string | null;
  shop_id: string | null;
  device_id: string | null;
  user_id: string | null;
  created_at: number;
  updated_at: number;
  version: number;
  expense_date: number;
  reference_number: string | null;
  attachment_path: string | null;
  status: ExpenseStatus;
  cancelled_at: number | null;
  cancelled_by: string | null;
  cancel_reason: string | null;
  /** It lies in an Additional System's own database, and the Main / Host knows nothing of it. */
  notInBooks?: true;
}

export interface ExpenseInput extends NewRecord {
  /** Present for an edit. */
  id?: string | null;
  /** Of the stored expense that this was entered over. Absent, it replaces whatever is stored. */
  expectedVersion?: number;
  expenseTypeMasterId?: string | null;
  expenseTypeName: string;
  amount: number;
  /** "CASH" takes the money from the shop's open cash shift. */
  paymentMode: string;
  notes?: string | null;
  expenseDate: number;
  referenceNumber?: string | null;
  attachmentPath?: string | null;
  userId?: string | null;
}

export interface ExpenseFilter {
  search?: string;
  /** The period holds what is dated in it and what was entered in it. */
  start?: number;
  /** Exclusive. */
  end?: number;
  status?: 'ALL' | ExpenseStatus;
}

export interface ExpenseSummary {
  count: number;
  total: number;
  cash: number;
}
