/*
 * Assigns one function key to each till action and repairs any mapping so that no two actions
 * share a key. Actions are served in list order, each taking its key out of the free ones.
 */
import { isRecord } from '#common/plain-values';

/**
 * The order is also the priority in normalizeShortcuts. There must be at least as many function
 * keys as actions, or keys would repeat.
 */
export const POS_ACTIONS = [
  'SCAN',
  'NEW_BILL',
  'CUSTOMER',
  'EDIT_BILL',
  'QUANTITY',
  'DISCOUNT',
  'EXCHANGE',
  'PAYMENT',
  'INVENTORY_CHECK',
  'REPRINT',
  'CANCEL_BILL',
  'MANUAL_ITEM',
] as const;

export const FUNCTION_KEYS = ['F1', 'F2', 'F3', 'F4', 'F5', 'F6', 'F7', 'F8', 'F9', 'F10', 'F11', 'F12'] as const;

export type PosAction = (typeof POS_ACTIONS)[number];
export type FunctionKey = (typeof FUNCTION_KEYS)[number];
export type PosShortcuts = Record<PosAction, FunctionKey>;

export const DEFAULT_POS_SHORTCUTS: Readonly<PosShortcuts> = {
  SCAN: 'F1',
  NEW_BILL: 'F2',
  CUSTOMER: 'F3',
  EDIT_BILL: 'F4',
  QUANTITY: 'F5',
  DISCOUNT: 'F6',
  EXCHANGE: 'F7',
  PAYMENT: 'F8',
  INVENTORY_CHECK: 'F9',
  REPRINT: 'F10',
  CANCEL_BILL: 'F11',
  MANUAL_ITEM: 'F12',
};

/** Gives every action a key of its own: the chosen one if it is still free, else its default, else the lowest. */
export function normalizeShortcuts(value: unknown): PosShortcuts {
  const chosen = isRecord(value) ? value : {};
  const shortcuts = { ...DEFAULT_POS_SHORTCUTS };
  let freeKeys: readonly FunctionKey[] = FUNCTION_KEYS;
  for (const action of POS_ACTIONS) {
    const defaultKey = DEFAULT_POS_SHORTCUTS[action];
    const chosenKey = freeKeys.find((key) => key === chosen[action]);
    // With SCAN set to F2 and nothing else chosen, NEW_BILL finds its default F2 taken and gets
    // F1, the lowest key left.
    const fallbackKey = freeKeys.includes(defaultKey) ? defaultKey : freeKeys[0];
    shortcuts[action] = chosenKey ?? fallbackKey ?? defaultKey;
    freeKeys = freeKeys.filter((key) => key !== shortcuts[action]);
  }
  return shortcuts;
}
