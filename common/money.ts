/** Rounds to paise, halves upward. Bills, exchanges and credits round this way. */
export function roundMoney(amount: number): number {
  return Math.round(amount * 100) / 100;
}

/** Rounds to paise after nudging a half that floating point left just short. Cash shifts and expenses round this way. */
export function roundMoneyWithEpsilon(amount: number): number {
  return roundMoney(amount + Number.EPSILON);
}

/** Drops floating point noise, so that 1000 − 999.99 is 0.01 and not just under it. */
export function withoutNoise(value: number): number {
  return Math.round(value * 1e6) / 1e6;
}

/** Two amounts are equal when they differ by less than one paisa. */
export function amountsEqual(first: number, second: number): boolean {
  return Math.abs(withoutNoise(first - second)) < 0.01;
}

/** False for what is no number, and for an amount so large that its paise can no longer be counted exactly. */
export function isCountableAmount(amount: unknown): amount is number {
  return typeof amount === 'number' && Number.isSafeInteger(Math.round(amount * 100));
}
