import { isRecord } from '#common/plain-values';

// A handler's argument types say what the screens mean to send. These checks hold the arguments to it.

export function requireRecord<Value>(value: Value, message: string): NonNullable<Value> {
  if (!isRecord(value)) {
    throw new Error(message);
  }
  return value;
}

export function requireVersion(value: number, message: string, lowest = 1): number {
  if (!Number.isSafeInteger(value) || value < lowest) {
    throw new Error(message);
  }
  return value;
}

/** The value's text form; empty when it is absent. */
export function asText(value: unknown): string {
  return String(value ?? '');
}

export function textOr<Fallback>(value: unknown, fallback: Fallback): string | Fallback {
  return typeof value === 'string' ? value : fallback;
}

export function recordOrAbsent<Value>(value: Value): Value | undefined {
  return isRecord(value) ? value : undefined;
}
