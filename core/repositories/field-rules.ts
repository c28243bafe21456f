import { roundMoney } from '#common/money';
import { optionalText } from '#common/plain-values';

/** A text that must not be blank, trimmed. The messages name it by its label. */
export function requiredText(value: unknown, label: string, maxLength = Infinity): string {
  const text = typeof value === 'string' ? value.trim() : '';
  if (!text) {
    throw new Error(`${label} is required.`);
  }
  if (text.length > maxLength) {
    throw new Error(`${label} cannot exceed ${maxLength} characters.`);
  }
  return text;
}

/** A trimmed text, or null when there is none. */
export function limitedText(value: unknown, maxLength: number): string | null {
  const text = optionalText(value);
  if (text !== null && text.length > maxLength) {
    throw new Error(`Text cannot exceed ${maxLength} characters.`);
  }
  return text;
}

export function roundedAmount(value: number, label: string): number {
  if (!Number.isFinite(value)) {
    throw new Error(`${label} must be a valid number.`);
  }
  return roundMoney(value);
}

export function flag(value: unknown): 0 | 1 {
  return value ? 1 : 0;
}

/** The stored form of a field that is present; an absent field stays absent. */
export function ifPresent<Value, Stored>(
  value: Value | undefined,
  store: (value: Value) => Stored,
): Stored | undefined {
  return value === undefined ? undefined : store(value);
}

/** Drops the columns of absent fields, so that an update leaves them as they are. The compiler asks for each. */
export function presentColumns<Row extends object>(columns: {
  [Column in keyof Row]: Row[Column] | undefined;
}): Partial<Row> {
  const present: Partial<Row> = {};
  for (const column in columns) {
    if (columns[column] !== undefined) {
      present[column] = columns[column];
    }
  }
  return present;
}
