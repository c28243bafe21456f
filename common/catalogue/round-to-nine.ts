import { withoutNoise } from '#common/money';

/** The next whole number ending in 9: 101 becomes 109 and 109 stays. Anything but a positive number gives 0. */
export function roundToNine(value: number): number {
  // Cut floating-point noise first, or a product such as 109.00000000000001 would jump to 119.
  const whole = Math.ceil(withoutNoise(value));
  if (!Number.isFinite(whole) || whole <= 0) {
    return 0;
  }
  return whole + 9 - (whole % 10);
}

/** The selling price proposed for a purchase price and a margin. */
export function proposeSellingPrice(purchasePrice: number, marginPercent: number): number {
  return roundToNine(purchasePrice * (1 + marginPercent / 100));
}
