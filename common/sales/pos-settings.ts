/*
 * Holds the till's settings, their defaults, and a function that turns values of unknown type into
 * a complete, valid set. Each mode falls back to its standard or simple choice when the value is
 * not recognised, and the shortcuts are passed on to their own normalizer.
 */
import { DEFAULT_POS_SHORTCUTS, normalizeShortcuts, type PosShortcuts } from './pos-shortcuts.ts';

export type PaymentWorkflow = 'STANDARD' | 'SEPARATE_BILLING_CASHIER';
export type CounterMode = 'STANDARD' | 'BILLING' | 'CASHIER';
export type CashCollectionMode = 'SIMPLE' | 'DENOMINATION';

/** How the till works on this computer. */
export interface PosSettings {
  paymentWorkflow: PaymentWorkflow;
  counterMode: CounterMode;
  cashCollectionMode: CashCollectionMode;
  showOpeningCash: boolean;
  showCashSales: boolean;
  showCashIn: boolean;
  showCashOut: boolean;
  showExpectedCash: boolean;
  showCashDifference: boolean;
  shortcuts: PosShortcuts;
}

export const DEFAULT_POS_SETTINGS: Readonly<PosSettings> = {
  paymentWorkflow: 'STANDARD',
  counterMode: 'STANDARD',
  cashCollectionMode: 'SIMPLE',
  showOpeningCash: true,
  showCashSales: true,
  showCashIn: true,
  showCashOut: true,
  showExpectedCash: false,
  showCashDifference: false,
  shortcuts: DEFAULT_POS_SHORTCUTS,
};

/**
 * Does not consult the defaults for the switches: a missing one becomes false, even the four that
 * default to true, so a caller that wants the defaults must merge them in first. Boolean() goes by
 * truthiness, so 0 turns a switch off but the text "false" turns it on.
 */
export function normalizePosSettings(settings: Partial<Record<keyof PosSettings, unknown>>): PosSettings {
  const { paymentWorkflow, counterMode, cashCollectionMode } = settings;
  return {
    paymentWorkflow: paymentWorkflow === 'SEPARATE_BILLING_CASHIER' ? paymentWorkflow : 'STANDARD',
    counterMode: counterMode === 'BILLING' || counterMode === 'CASHIER' ? counterMode : 'STANDARD',
    cashCollectionMode: cashCollectionMode === 'DENOMINATION' ? cashCollectionMode : 'SIMPLE',
    showOpeningCash: Boolean(settings.showOpeningCash),
    showCashSales: Boolean(settings.showCashSales),
    showCashIn: Boolean(settings.showCashIn),
    showCashOut: Boolean(settings.showCashOut),
    showExpectedCash: Boolean(settings.showExpectedCash),
    showCashDifference: Boolean(settings.showCashDifference),
    shortcuts: normalizeShortcuts(settings.shortcuts),
  };
}
