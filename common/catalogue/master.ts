/*
 * Defines the reference entries that share one record shape and are told apart by `masterType`.
 * The input types build on each other: a new entry takes the optional fields of a change and makes
 * the type and name required.
 */
import { isOneOf } from '#common/plain-values';
import type { NewRecord, RecordEnvelope } from '#common/record-envelope';

export const MASTER_TYPES = {
  category: 'CATEGORY',
  brand: 'BRAND',
  color: 'COLOR',
  size: 'SIZE',
  unit: 'UNIT',
  expenseType: 'EXPENSE_TYPE',
} as const;

export type MasterType = (typeof MASTER_TYPES)[keyof typeof MASTER_TYPES];

/**
 * Tests against the stored values, so "EXPENSE_TYPE" passes and the key "expenseType" does not.
 */
export function isMasterType(value: unknown): value is MasterType {
  return isOneOf(Object.values(MASTER_TYPES), value);
}

/** An entry of one of the shop's short reference lists. */
export interface Master extends RecordEnvelope {
  masterType: MasterType;
  code: string;
  name: string;
  description: string | null;
  shortName: string | null;
  colorHex: string | null;
  displayOrder: number;
  decimalAllowed: boolean;
  isActive: boolean;
}

/** Only the fields that are present are changed. */
export interface MasterChanges {
  name?: string;
  description?: string | null;
  shortName?: string | null;
  colorHex?: string | null;
  displayOrder?: number;
  decimalAllowed?: boolean;
  isActive?: boolean;
}

export interface MasterInput extends MasterChanges, NewRecord {
  masterType: MasterType;
  name: string;
}

export interface MasterSearchInput {
  masterType: MasterType;
  query?: string;
  includeInactive?: boolean;
  limit?: number;
}

export interface MasterUsage {
  masterId: string;
  usageCount: number;
  canDelete: boolean;
}
