import { sameName } from '#screens/shared/format/names';

const X_SIZE = /\b(?:([2-9])[ -]?)?(X[X -]*)(?=[SL]\b)/g;
/** The x of "16x26" and "28 X 36", but not that of a cloth of 40x40. */
const NUMBER_X = /(?<!\d)(\d+) ?[X×] ?(?!\1\b)(?=\d)/g;

/** In capitals, with 2XL for "XXL", "2 XL", "2-XL" and "XX-L", and with 16-26 for "16x26". */
export function inOneSpelling(name: string): string {
  return name
    .trim()
    .toUpperCase()
    .replace(NUMBER_X, '$1-')
    .replace(X_SIZE, (_, digit: string | undefined, letters: string) => {
      const count = Number(digit) || letters.replace(/[ -]/g, '').length;
      return count > 1 ? `${count}X` : 'X';
    });
}

/** The name that was meant: "2 xl" is XXL, unless there is a "2 XL" as well. */
export function nameMeant(names: readonly string[], typed: string): string | undefined {
  return (
    names.find((name) => sameName(name, typed)) ?? names.find((name) => inOneSpelling(name) === inOneSpelling(typed))
  );
}
