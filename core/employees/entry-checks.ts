import { isOneOf } from '#common/plain-values';
import { requiredText } from '#core/repositories/field-rules';

export function requiredChoice(choices: readonly string[], value: unknown, label: string): string {
  const text = requiredText(value, label);
  if (!isOneOf(choices, text)) {
    throw new Error(`${label} is invalid.`);
  }
  return text;
}
