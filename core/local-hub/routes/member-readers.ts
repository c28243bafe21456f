/*
 * Readers that turn one member of a routed body into the value an operation receives. The short
 * ones convert and fall back on a default, while the object, ID and version readers throw on a
 * value they cannot accept.
 */
import { isRecord } from '#common/plain-values';
import { invalidInput } from '../hub-failure.ts';

/** Answers what the operation gets for one member of a routed body, or refuses the request. */
export type MemberReader = (value: unknown) => unknown;

export const text: MemberReader = (value) => String(value ?? '');
/**
 * Tests for truthiness, so 0 and an empty string count as absent, whereas `text` turns 0 into "0".
 */
export const textIfPresent: MemberReader = (value) => (value ? String(value) : undefined);
export const textOrNull: MemberReader = (value) => (value ? String(value) : null);
/**
 * Converts nothing: 12 becomes null, and an empty string stays as it is.
 */
export const onlyText: MemberReader = (value) => (typeof value === 'string' ? value : null);
export const numberIfPresent: MemberReader = (value) => (value == null ? undefined : Number(value));
export const list: MemberReader = (value) => (Array.isArray(value) ? value : []);

export function requestObject(value: unknown): Record<string, unknown> {
  if (!isRecord(value)) {
    throw invalidInput();
  }
  return value;
}

export const optionalObject: MemberReader = (value) => requestObject(value ?? {});

export function recordId(value: unknown): string {
  if (typeof value !== 'string' || !value.trim()) {
    throw new Error('A record ID is required.');
  }
  return value.trim();
}

export function recordVersion(value: unknown): number {
  if (typeof value !== 'number' || !Number.isInteger(value) || value < 1) {
    throw new Error('A valid record version is required.');
  }
  return value;
}
