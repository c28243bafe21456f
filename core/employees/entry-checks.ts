import { isOneOf, trimmedText } from '#common/plain-values';

/** `label` names the field in the refusal, as in "Leave type". */
export function requiredField(value: unknown, label: string): string {
  const text = trimmedText(value);
  if (!text) {
    throw new Error(`${label} is required.`);
  }
  return text;
}

export function requiredChoice(choices: readonly string[], value: unknown, label: string): string {
  const text = requiredField(value, label);
  if (!isOneOf(choices, text)) {
    throw new Error(`${label} is invalid.`);
  }
  return text;
}
