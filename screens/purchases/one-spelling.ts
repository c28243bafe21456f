import { sameName } from '#screens/shared/format/names';

const X_SIZE = /\b(?:([2-9]) ?)?(X[X -]*)(?=[SL]\b)/g;

/** In capitals, and with 2XL for "XXL", "2 XL" and "XX-L". */
export function inOneSpelling(name: string): string {
  return name
    .trim()
    .toUpperCase()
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
