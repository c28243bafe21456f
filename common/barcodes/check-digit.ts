/** The GS1 modulo-10 check digit: counted from the right, the digits weigh 3, 1, 3, 1 and so on. */
export function gs1CheckDigit(digits: string): number {
  let sum = 0;
  for (let position = 0; position < digits.length; position += 1) {
    const digit = Number(digits.charAt(digits.length - 1 - position));
    sum += digit * (position % 2 === 0 ? 3 : 1);
  }
  return (10 - (sum % 10)) % 10;
}

export function isValidUpcA(value: string): boolean {
  return /^\d{12}$/.test(value) && hasValidCheckDigit(value);
}

export function hasValidCheckDigit(digits: string): boolean {
  return gs1CheckDigit(digits.slice(0, -1)) === Number(digits.slice(-1));
}
