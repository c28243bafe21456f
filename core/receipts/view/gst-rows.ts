import { roundMoney } from '#common/money';
import { finiteNumber, sum, trimmedText } from '#common/plain-values';
import type { Amount, ReceiptItem } from '../receipt-document.ts';

/** A bill's tax in two parts: what its prices held already, and what was added to them. A part of 0 has no row. */
export function gstRows(taxAmount: Amount, items: ReceiptItem[]): { label: string; amount: number }[] {
  const tax = finiteNumber(taxAmount);
  const isExclusive = (item: ReceiptItem): boolean => trimmedText(item.tax_mode).toUpperCase() === 'EXCLUSIVE';
  const exclusive = items.filter(isExclusive);
  const inclusive = items.filter((item) => !isExclusive(item));
  const isAllAdded = exclusive.length > 0 && inclusive.length === 0;
  const added = isAllAdded ? tax : roundMoney(sum(exclusive, (item) => finiteNumber(item.line_tax)));
  return [
    { label: `${gstName(inclusive)} Included`, amount: roundMoney(tax - added) },
    { label: `${gstName(exclusive)} Excluded`, amount: added },
  ].filter(({ amount }) => amount !== 0);
}

/** With the rate, when all taxed items share one. */
function gstName(items: ReceiptItem[]): string {
  const rates = items.map((item) => Math.round(finiteNumber(item.tax_rate) * 1000) / 1000).filter((rate) => rate > 0);
  return new Set(rates).size === 1 ? `GST (${rates[0]}%)` : 'GST';
}
