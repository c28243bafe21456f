export const NO_VALUE = '—';

const formats = new Map<string, Intl.NumberFormat>();

/** Making a format costs far more than using one, and a table uses the same few in every row. */
function indianFormat(options: Intl.NumberFormatOptions): Intl.NumberFormat {
  const key = JSON.stringify(options);
  const format = formats.get(key) ?? new Intl.NumberFormat('en-IN', { ...options, signDisplay: 'negative' });
  formats.set(key, format);
  return format;
}

/** ₹1,23,456.50, with exactly that many decimals. */
export function formatMoney(amount: number | null | undefined, decimals = 2, currency = 'INR'): string {
  if (amount === null || amount === undefined) {
    return NO_VALUE;
  }
  const digits = { minimumFractionDigits: decimals, maximumFractionDigits: decimals };
  return indianFormat({ style: 'currency', currency, ...digits }).format(amount);
}

/** 12,34,567.5, with no more decimals than it needs. */
export function formatNumber(value: number | null | undefined, mostDecimals = 2, fewestDecimals = 0): string {
  if (value === null || value === undefined) {
    return NO_VALUE;
  }
  return indianFormat({ minimumFractionDigits: fewestDecimals, maximumFractionDigits: mostDecimals }).format(value);
}

/** "1 record", "2 records". */
export function countOf(count: number, singular: string, plural = `${singular}s`): string {
  return `${count} ${count === 1 ? singular : plural}`;
}
