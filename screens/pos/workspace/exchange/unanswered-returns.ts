import { isRecord, optionalText } from '#common/plain-values';
import { sessionStore } from '#screens/shared/state/window-storage';
import { newId } from '../bills/bill-session';

const RECORD_KEY = 'ormida.pos.unanswered-returns';

/**
 * The same for the same goods until their return is answered, also after a reload: it may be booked already. With the
 * window that ends, or another day's return of the next of several alike would pass for this one.
 */
export function returnIdOf(goods: string): string {
  const noted = notedIds();
  const returnId = optionalText(noted[goods]) ?? newId();
  sessionStore.writeJson(RECORD_KEY, { ...noted, [goods]: returnId });
  return returnId;
}

export function settleReturn(goods: string): void {
  sessionStore.writeJson(RECORD_KEY, { ...notedIds(), [goods]: undefined });
}

function notedIds(): Record<string, unknown> {
  const stored = sessionStore.readJson(RECORD_KEY);
  return isRecord(stored) ? stored : {};
}
