import type { NewRecord } from '../record-envelope.ts';

export type CashDirection = 'IN' | 'OUT';

/** A counted drawer. Only the total is read; the rest is kept for the record. */
export interface CashCount {
  /** The number of notes by their value: "500", "200", "100", "50", "20" and "10". */
  counts?: Record<string, number>;
  coins?: number;
  total: number;
}

export interface CashSessionOpenRequest {
  denominations: CashCount;
  userId?: string | null;
}

export interface CashSessionCloseRequest extends CashSessionOpenRequest {
  /** The shift whose drawer was counted. No other is closed with that count. */
  sessionId?: string | null;
  varianceReason?: string | null;
}

export const COUNTED_SHIFT_IS_CLOSED = 'The shift that was being counted has already been closed. Nothing was changed.';
export const DIFFERENCE_NEEDS_REASON = 'Difference reason is required when counted cash does not match expected cash.';

/** How the core begins its refusal of another movement under the id of a saved one. */
export const MOVEMENT_IS_SAVED = 'This movement was saved already';

export interface CashMovementRequest extends NewRecord {
  direction: CashDirection;
  reasonMasterId?: string | null;
  reasonName: string;
  amount: number;
  notes?: string | null;
  userId?: string | null;
}

export interface CashSessionState {
  required: boolean;
  sessionId: string | null;
  sessionNumber: string | null;
  status: 'OPEN' | 'CLOSED';
  openedAt: number | null;
  openingCash: number;
  cashSales: number;
  cashIn: number;
  cashOut: number;
  expectedCash: number;
}

export const NO_OPEN_SESSION: Readonly<CashSessionState> = {
  required: true,
  sessionId: null,
  sessionNumber: null,
  status: 'CLOSED',
  openedAt: null,
  openingCash: 0,
  cashSales: 0,
  cashIn: 0,
  cashOut: 0,
  expectedCash: 0,
};

export interface CashSessionRow {
  id: string;
  session_number: string;
  shop_id: string | null;
  device_id: string;
  opened_by: string | null;
  status: 'OPEN' | 'CLOSED';
  opening_cash: number;
  opening_denominations_json: string;
  opened_at: number;
  expected_closing: number | null;
  counted_closing: number | null;
  closing_denominations_json: string | null;
  /** Counted less expected: negative when the drawer is short. */
  variance: number | null;
  variance_reason: string | null;
  closed_by: string | null;
  closed_at: number | null;
  version: number;
}

export interface CashSessionHistoryRow extends CashSessionRow {
  cash_in: number;
  cash_out: number;
  cash_sales: number;
  total_sales: number;
}
