import { messageOf } from '#common/failure-text';
import { GONE_RECORDS, OUTDATED_SAVES } from '#common/known-failures';

export const CHANGED_ELSEWHERE =
  'This was changed elsewhere meanwhile, and nothing was saved. Check it as it is now, then try again.';

export const DELETED_ELSEWHERE = 'This was deleted elsewhere meanwhile.';

export function isConflict(failure: unknown): boolean {
  return saysOneOf(failure, OUTDATED_SAVES);
}

export function isGone(failure: unknown): boolean {
  return saysOneOf(failure, GONE_RECORDS);
}

function saysOneOf(failure: unknown, sentences: Record<string, string>): boolean {
  return Object.values(sentences).some((sentence) => messageOf(failure).includes(sentence));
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
