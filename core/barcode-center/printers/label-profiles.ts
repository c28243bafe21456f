/*
 * Reads label stocks from the database and checks their codes against the list the program knows.
 * A stock must be active to be found, and a lookup that fails raises, so callers get a usable row
 * or an error.
 */
import { LABEL_PROFILES, type LabelProfileCode } from '#common/labels/label-profiles';
import { isOneOf } from '#common/plain-values';
import { queryOne } from '#core/database/connection';

/** A label stock. */
export interface LabelProfileRow {
  id: string;
  code: LabelProfileCode;
  width_mm: number;
  height_mm: number;
}

/**
 * Raises for an unknown code and otherwise returns it unchanged with the narrower type.
 */
export function profileCode(value: unknown): LabelProfileCode {
  if (!isOneOf(LABEL_PROFILES, value)) {
    throw new Error('Invalid label profile.');
  }
  return value;
}

export function profileRow(code: unknown): LabelProfileRow {
  const row = queryOne<LabelProfileRow>('SELECT * FROM label_profiles WHERE code = ? AND active = 1', [
    profileCode(code),
  ]);
  if (!row) {
    throw new Error('Active label profile not found.');
  }
  return row;
}

export function requireActiveProfile(id: string | null, refusal: string): LabelProfileRow {
  // A null id matches no row, because = NULL is not true in SQL, and so ends in the caller's
  // refusal.
  const row = queryOne<LabelProfileRow>('SELECT * FROM label_profiles WHERE id = ? AND active = 1', [id]);
  if (!row) {
    throw new Error(refusal);
  }
  // The stored code is checked here, since the search went by id and not by a code already
  // checked.
  return { ...row, code: profileCode(row.code) };
}
