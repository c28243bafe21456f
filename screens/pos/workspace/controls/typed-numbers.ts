export function digitsOf(text: string): string {
  return text.replace(/\D/g, '');
}

/** The digits and the first decimal point of a text: "12.5.0" becomes "12.50". */
export function numericInputValue(text: string, mostDecimals = Infinity): string {
  const [whole = '', ...fractions] = text.replace(/[^\d.]/g, '').split('.');
  return fractions.length > 0 ? `${whole}.${fractions.join('').slice(0, mostDecimals)}` : whole;
}
