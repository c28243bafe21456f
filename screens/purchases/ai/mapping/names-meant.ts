// Which of a product's variants the wording of a bill's line means.
import { namedIn, wordsOf } from '#common/catalogue/name-words';
import type { Product } from '#common/catalogue/product';
import { includesName, uniqueNames } from '#screens/shared/format/names';
import { namesOccurringIn, withoutName } from '../reading/bill-matching';
import { activeSkus, namesBy, namesIn, type VariantNames } from '../rows/name-combinations';

/** On bills, also where the shop has none of them yet. */
const COLORS = [
  ...['Beige', 'Black', 'Blue', 'Brown', 'Cream', 'Gold', 'Green', 'Grey', 'Khaki', 'Lavender', 'Magenta', 'Maroon'],
  ...[
    'Mustard',
    'Navy',
    'Olive',
    'Orange',
    'Peach',
    'Pink',
    'Purple',
    'Red',
    'Rust',
    'Teal',
    'White',
    'Wine',
    'Yellow',
  ],
  ...['Light Blue', 'Sky Blue', 'Navy Blue', 'Royal Blue', 'Dark Blue', 'Light Green', 'Dark Green', 'Bottle Green'],
  ...['Light Grey', 'Dark Grey', 'Light Pink', 'Off White'],
];
const STANDARD_SIZE = /^(?:(\d?)(x*)([sml])|([2-5]\d))$/;
/** "M-2XL" and "28 to 36" mean what lies between, too. */
const SIZE_RANGE = /\b(?:\d?x*[sml] ?(?:-|–|to) ?\d?x*[sml]|\d\d ?(?:-|–|to) ?\d\d)\b/i;

/** "L/BLUE" is neither blue nor a size. */
const SHORTENED = /\b[a-z] ?[./] ?[a-z]{3,}/gi;

/** "Dupatta Red" leaves out the other colors. What the wording does not tell stays open. */
export function namesMeant(
  wording: string,
  product: Product,
  shopNamesOf: (field: 'colorName' | 'sizeName') => readonly string[],
): VariantNames {
  const text = withoutName(wording.replace(SHORTENED, ' '), product.productName);
  const own = namesIn(activeSkus(product));
  return namesBy((field) => {
    if (own[field].length === 0) {
      return [];
    }
    if (field === 'sizeName' && own.sizeName.every((size) => rankOf(size) !== null)) {
      return standardSizesIn(text, own.sizeName, SIZE_RANGE.test(wording));
    }
    const known = field === 'modelName' ? [] : [...shopNamesOf(field), ...(field === 'colorName' ? COLORS : [])];
    const names = namesOccurringIn(text, uniqueNames([...own[field], ...known]));
    // "Navy Blue" is not Blue, too.
    return names.filter((name) => !names.some((longer) => longer !== name && namedIn([longer])(name)));
  });
}

/** For the clerk, who may read more in the wording than the program does. */
export function openNamesNote(named: VariantNames, product: Product): string {
  const own = namesIn(activeSkus(product));
  const isOpen = (field: 'colorName' | 'sizeName') => own[field].length > 1 && named[field].length === 0;
  const open = [...(isOpen('colorName') ? ['colors'] : []), ...(isOpen('sizeName') ? ['sizes'] : [])];
  return open.length > 0 ? `All ${open.join(' and ')} are chosen, as none was recognised in the bill's wording.` : '';
}

/** Those of the product, and as written the ones that it lacks. XXL is 2XL. */
function standardSizesIn(text: string, own: readonly string[], isRange: boolean): readonly string[] {
  const isNumbered = own.some((size) => /\d\d/.test(size));
  const written = wordsOf(text).filter((word) => rankOf(word) !== null && /\d\d/.test(word) === isNumbered);
  const ranks = written.map((size) => rankOf(size) ?? 0);
  const isMeant = (rank: number) =>
    ranks.includes(rank) || (isRange && rank > Math.min(...ranks) && rank < Math.max(...ranks));
  const lacking = written.filter((size) => !own.some((other) => rankOf(other) === rankOf(size)));
  const meant = own.filter((size) => isMeant(rankOf(size) ?? NaN));
  return [...meant, ...lacking.filter((size) => !includesName(meant, size))];
}

/** S is -1, M is 0, L is 1 and 2XL is 3. Null for a size of another kind. */
function rankOf(size: string): number | null {
  const [, digit, letters = '', base, number] = STANDARD_SIZE.exec(size.trim().toLowerCase()) ?? [];
  if (number || !base) {
    return number ? Number(number) : null;
  }
  const steps = base === 'm' ? 0 : 1 + (Number(digit) || letters.length);
  return base === 's' ? -steps : steps;
}
