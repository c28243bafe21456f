import { roundMoney } from '#common/money';
import { sum } from '#common/plain-values';

/**
 * What returning some units of a bill line is worth. It is the difference of two running totals, so that all the
 * returns of a line add up to exactly what was paid for it.
 */
export function returnValue(lineTotal: number, sold: number, alreadyReturned: number, quantity: number): number {
  const valueOf = (units: number): number => roundMoney((lineTotal * units) / sold);
  return roundMoney(valueOf(alreadyReturned + quantity) - valueOf(alreadyReturned));
}

/** What the customer paid for a line once its share of the bill's Return Cash is taken off. The shares add up exactly. */
export function netLineTotal(lineTotals: number[], position: number, cashReturn: number): number {
  const lineTotal = lineTotals[position] ?? 0;
  const billTotal = sum(lineTotals, (total) => total);
  const before = sum(lineTotals.slice(0, position), (total) => total);
  return billTotal > 0 ? returnValue(Math.max(0, billTotal - cashReturn), billTotal, before, lineTotal) : 0;
}
