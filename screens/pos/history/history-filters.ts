import { localDate, localMidnight, startOfLocalDay } from '#common/local-date';
import { isRecord, parseJson } from '#common/plain-values';
import { PAYMENT_MODES, PAYMENT_MODE_TEXTS } from '#common/sales/bill';
import type { SalesHistoryFilter } from '#common/sales/sales-history';

export const DATE_PRESETS = [
  { value: 'TODAY', label: 'Today' },
  { value: 'YESTERDAY', label: 'Yesterday' },
  { value: 'WEEK', label: 'This Week' },
  { value: 'MONTH', label: 'This Month' },
  { value: 'DATE', label: 'Select Date' },
  { value: 'CUSTOM', label: 'Custom Range' },
  { value: 'ALL', label: 'All' },
] as const;

export const PAYMENT_CHOICES = [
  { value: 'ALL', label: 'All Payments' } as const,
  ...PAYMENT_MODES.map((value) => ({ value, label: PAYMENT_MODE_TEXTS[value].label })),
];

export const STATUS_CHOICES = [
  { value: 'ALL', label: 'All Status' },
  { value: 'COMPLETED', label: 'Completed' },
  { value: 'EXCHANGE', label: 'Exchange' },
  { value: 'CANCELLED', label: 'Cancelled' },
] as const;

export const BILL_TYPE_CHOICES = [
  { value: 'ALL', label: 'All Bill Types' },
  { value: 'SALE', label: 'Sale' },
  { value: 'EXCHANGE', label: 'Exchange' },
  { value: 'RETURN', label: 'Return' },
] as const;

/** What the filter controls hold. As JSON it travels to a bill's details and back. */
export interface FilterState extends Required<Omit<SalesHistoryFilter, 'start' | 'end'>> {
  datePreset: (typeof DATE_PRESETS)[number]['value'];
  selectedDate: string;
  customFrom: string;
  customTo: string;
}

/** The end is exclusive. */
export interface Period {
  start: number;
  end: number;
}

/** Whatever is missing or unreadable in the text takes its default, so no text gives the defaults. */
export function readFilterState(json: string | null = null): FilterState {
  const parsed = parseJson(json);
  const saved = isRecord(parsed) ? parsed : {};
  const today = localDate();
  return {
    search: textOr(saved.search, ''),
    datePreset: offered(DATE_PRESETS, saved.datePreset) ?? 'TODAY',
    paymentMode: offered(PAYMENT_CHOICES, saved.paymentMode) ?? 'ALL',
    status: offered(STATUS_CHOICES, saved.status) ?? 'ALL',
    billType: offered(BILL_TYPE_CHOICES, saved.billType) ?? 'ALL',
    selectedDate: textOr(saved.selectedDate, today),
    customFrom: textOr(saved.customFrom, today),
    customTo: textOr(saved.customTo, today),
    cashier: textOr(saved.cashier, ''),
    deviceId: textOr(saved.deviceId, ''),
    minAmount: numberOrNull(saved.minAmount),
    maxAmount: numberOrNull(saved.maxAmount),
    discountedOnly: saved.discountedOnly === true,
    gstRate: numberOrNull(saved.gstRate),
  };
}

export function hasFilters(state: FilterState): boolean {
  return (
    state.datePreset !== 'TODAY' ||
    state.discountedOnly ||
    [state.paymentMode, state.status, state.billType].some((choice) => choice !== 'ALL') ||
    [state.search, state.cashier, state.deviceId].some((text) => text.trim() !== '') ||
    [state.minAmount, state.maxAmount, state.gstRate].some((number) => number !== null)
  );
}

export function historyFilter(state: FilterState): Required<SalesHistoryFilter> & Period {
  const { search, paymentMode, status, billType, cashier, deviceId } = state;
  const { minAmount, maxAmount, discountedOnly, gstRate } = state;
  const figures = { minAmount, maxAmount, discountedOnly, gstRate };
  return { search, ...periodOf(state), paymentMode, status, billType, cashier, deviceId, ...figures };
}

function periodOf({ datePreset, selectedDate, customFrom, customTo }: FilterState): Period {
  const today = startOfLocalDay();
  const now = new Date(today);
  switch (datePreset) {
    case 'TODAY':
      return days(today);
    case 'YESTERDAY':
      return days(addDays(today, -1));
    case 'WEEK':
      return days(addDays(today, -((now.getDay() + 6) % 7)), today);
    case 'MONTH':
      return { start: new Date(today).setDate(1), end: new Date(today).setMonth(now.getMonth() + 1, 1) };
    case 'DATE':
      return days(localMidnight(selectedDate) || today);
    case 'CUSTOM':
      return days(localMidnight(customFrom) || today, localMidnight(customTo) || undefined);
    case 'ALL':
      // Also what was sold while the clock ran ahead, and everything while it is behind.
      return { start: 0, end: Number.MAX_SAFE_INTEGER };
  }
}

function days(first: number, last = first): Period {
  return { start: first, end: addDays(last, 1) };
}

/** By the calendar: a day on which the clocks change does not have 24 hours. */
function addDays(midnight: number, count: number): number {
  const date = new Date(midnight);
  return date.setDate(date.getDate() + count);
}

function offered<Value>(choices: readonly { value: Value }[], saved: unknown): Value | undefined {
  return choices.find(({ value }) => value === saved)?.value;
}

function textOr(saved: unknown, fallback: string): string {
  return typeof saved === 'string' ? saved : fallback;
}

function numberOrNull(saved: unknown): number | null {
  return typeof saved === 'number' && Number.isFinite(saved) ? saved : null;
}
