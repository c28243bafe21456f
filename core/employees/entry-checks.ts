import { isOneOf } from '#common/plain-values';
import { requiredText } from '#core/repositories/field-rules';

export function requiredChoice<Choice extends string>(
  choices: readonly Choice[],
  value: unknown,
  label: string,
): Choice {
  const text = requiredText(value, label);
  if (!isOneOf(choices, text)) {
    throw new Error(`${label} is invalid.`);
  }
  return text;
}
