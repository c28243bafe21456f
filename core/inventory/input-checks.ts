import { isCountableAmount } from '#common/money';
import { trimmedText } from '#common/plain-values';
import { requiredText } from '#core/repositories/field-rules';

const MAXIMUM_TEXT_LENGTH = 500;

/** The trimmed id of what has to be chosen first; the message asks for it. */
export function requireChosen(value: unknown, message: string): string {
  const text = trimmedText(value);
  if (text === '') {
    throw new Error(message);
  }
  return text;
}

/** `label` names the text in the refusal, as in "Correction reason". */
export function limitedNote(value: unknown, label: string): string {
  const text = trimmedText(value);
  if (text.length > MAXIMUM_TEXT_LENGTH) {
    throw new Error(`${label} cannot exceed ${MAXIMUM_TEXT_LENGTH} characters.`);
  }
  return text;
}

export function requireReason(value: unknown, label: string): string {
  return requiredText(value, label, MAXIMUM_TEXT_LENGTH);
}

export function requirePrice(price: number, label: string): number {
  if (!isCountableAmount(price) || price < 0) {
    throw new Error(`${label} must be zero or greater.`);
  }
  return price;
}

/** Requests come from screens and other computers, so a list may be missing or have holes. */
export function entriesOf<Entry>(list: Entry[] | undefined): Entry[] {
  return Array.isArray(list) ? list.filter(Boolean) : [];
}

/** The ids that are not blank, trimmed, each once, in the order of first appearance. */
export function distinctIds(ids: string[] | undefined): string[] {
  const trimmed = entriesOf(ids).map((id) => trimmedText(id));
  return [...new Set(trimmed)].filter((id) => id !== '');
}
