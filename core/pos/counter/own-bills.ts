// The bills that this computer's till paid or sent. They may be stored on the Main / Host, among those of other tills.
import { isRecord, listOrEmpty, optionalText, parseJson } from '#common/plain-values';
import { execute, queryValue } from '#core/database/connection';
import { log } from '#core/logging/log';

const METADATA_KEY = 'pos_own_bills';
const MOST_KEPT = 20;

export interface OwnBill {
  /** The bill's key or its id. */
  reference: string;
  /** A bill that was to be paid does not count while it still awaits its payment. */
  action: 'PAID' | 'SENT';
}

/** Newest first. Each was noted before its request left, so some may never have been booked. */
export function ownBills(): OwnBill[] {
  const stored = queryValue<string>('SELECT value FROM app_metadata WHERE key = ?', [METADATA_KEY]);
  return listOrEmpty(parseJson(stored)).filter(isOwnBill);
}

/** Never fails: a reprint is not worth a sale. */
export function noteOwnBill(action: OwnBill['action'], billKeyOrId: unknown): void {
  const reference = optionalText(billKeyOrId);
  if (!reference) {
    return;
  }
  try {
    const bills = [{ reference, action }, ...ownBills().filter((bill) => bill.reference !== reference)];
    execute(
      `INSERT INTO app_metadata (key, value, updated_at) VALUES (?, ?, ?)
       ON CONFLICT (key) DO UPDATE SET value = excluded.value, updated_at = excluded.updated_at`,
      [METADATA_KEY, JSON.stringify(bills.slice(0, MOST_KEPT)), Date.now()],
    );
  } catch (failure) {
    log.error('[POS] The last bill of this till could not be noted.', failure);
  }
}

function isOwnBill(value: unknown): value is OwnBill {
  return isRecord(value) && typeof value.reference === 'string';
}
