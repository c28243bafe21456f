const NUMBER = /^-?(\d+|\d{1,3}(,\d{2,3})*,\d{3})?(\.\d+)?$/;

/** The plain digits of an amount as bills and sheets write it: "Rs. 1,250.50/-" is 1250.50. Undefined for other texts. */
export function readTypedNumber(text: string): string | undefined {
  const number = text
    .trim()
    .replace(/^(rs\.?|inr|₹)\s*/i, '')
    .replace(/\s*(\/[-=]?|%)$/, '');
  return /\d/.test(number) && NUMBER.test(number) ? number.replaceAll(',', '') : undefined;
}
