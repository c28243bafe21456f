import { roundMoney } from '#common/money';

/**
 * What returning some units of a bill line is worth. It is the difference of two running totals, so that all the
 * returns of a line add up to exactly what was paid for it.
 */
export function returnValue(lineTotal: number, sold: number, alreadyReturned: number, quantity: number): number {
  const valueOf = (units: number): number => roundMoney((lineTotal * units) / sold);
  return roundMoney(valueOf(alreadyReturned + quantity) - valueOf(alreadyReturned));
}
