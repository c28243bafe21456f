import { messageOf } from '#common/failure-text';

/** How the core refuses a save that was begun on an earlier version of the record. */
const CONFLICT = /was modified by another operation|changed elsewhere|version conflict/i;

export const CHANGED_ELSEWHERE =
  'This was changed elsewhere meanwhile, and nothing was saved. Check it as it is now, then try again.';

/** How the core names a record that is gone, by an id that tells the user nothing. */
const GONE = /[A-Z_]+ record ".+" was not found|Product not found: /;

export const DELETED_ELSEWHERE = 'This was deleted elsewhere meanwhile.';

export function isConflict(failure: unknown): boolean {
  return CONFLICT.test(messageOf(failure));
}

export function isGone(failure: unknown): boolean {
  return GONE.test(messageOf(failure));
}

const MOST_ATTEMPTS = 5;

/** Repeats a save that first reads the record and then writes over it, when someone else wrote in between. */
export async function saveOverPresent<Answer>(save: () => Promise<Answer>, attempts = MOST_ATTEMPTS): Promise<Answer> {
  try {
    return await save();
  } catch (failure) {
    if (attempts > 1 && isConflict(failure)) {
      return saveOverPresent(save, attempts - 1);
    }
    throw failure;
  }
}

/** The record as it is now, once a save was refused because someone else had changed it. */
export async function presentAfterConflict<Found>(
  failure: unknown,
  read: () => Promise<Found | null>,
): Promise<Found | null> {
  return isConflict(failure) ? read().catch(() => null) : null;
}
