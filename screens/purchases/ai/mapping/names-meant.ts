// Which variants a line of a bill means, whether it was read from a photo or from a text.
import { namedIn, wordsOf } from '#common/catalogue/name-words';
import type { Product } from '#common/catalogue/product';
import { includesName } from '#screens/shared/format/names';
import { inOneSpelling } from '../../one-spelling';
import { activeSkus, namesBy, namesIn, type VariantNames } from '../rows/name-combinations';
import type { ReviewRow } from '../rows/review-row';

/** On bills, also where the shop has none of them yet. */
const COLORS = (
  'Beige,Black,Blue,Brown,Cream,Gold,Green,Grey,Khaki,Lavender,Magenta,Maroon,Mustard,Navy,Olive,Orange,Peach,Pink,' +
  'Purple,Red,Rust,Teal,White,Wine,Yellow,Light Blue,Sky Blue,Navy Blue,Royal Blue,Dark Blue,Light Green,' +
  'Dark Green,Bottle Green,Light Grey,Dark Grey,Light Pink,Off White'
).split(',');
/** Those that a range goes through. */
const SIZE_SCALES = [
  ['2XS', 'XS', 'S', 'M', 'L', 'XL', '2XL', '3XL', '4XL', '5XL', '6XL'],
  Array.from({ length: 150 }, (_, number) => String(number)),
];
/** As in "M-2XL", "28 to 36", "16*26" and "16x26". */
const RANGE = /\b(\w+) ?(?:[-–/*]|TO) ?(?=(\w+))/g;
/** As in "12 PCS", "14 OZ", "SET OF 3" and "100% COTTON". */
const AMOUNT = /\bOF \d+\b(?! ?[-–/*])|\b\d+ ?(?:PCS?\b|NOS\b|OZ\b|%)/gi;
/** As in "ART 52", "LOT-21" and "D.NO 45", but "NEW STYLE 30 32" names sizes. */
const ARTICLE = /\b(?:ART\b|LOT-|(?:LOT|STYLE|DESIGN|D)\W*NO\b)\W*(?:NO\b\W*)?\d+\b(?! ?[-–/*])/gi;
/** "L/BLUE" is neither blue nor a size, and "H/S" has half sleeves. */
const SHORTENED = /\b[A-LN-Z] ?[./] ?(?:S\b|[A-Z]{3,})/g;

/** What the AI service named holds. Where it named nothing, the wording tells; what neither tells stays open. */
export function namesMeant(
  { hints, supplierDescription }: ReviewRow,
  product: Product,
  masterNames: Omit<VariantNames, 'modelName'>,
): VariantNames {
  const own = namesIn(activeSkus(product));
  const between = sizesInRanges(supplierDescription, own.sizeName);
  const isWritten = namedIn([withoutName(supplierDescription, product.productName), ...between.map(inOneSpelling)]);
  const masters = { modelName: [], ...masterNames };
  const common = { modelName: [], colorName: COLORS, sizeName: SIZE_SCALES.flat() };
  return namesBy((field) => {
    if (own[field].length === 0) {
      return [];
    }
    const known = [...own[field], ...[...masters[field], ...common[field]].filter(likeOneOf(own[field]))];
    const asKnown = (read: string) => known.find((other) => inOneSpelling(other) === inOneSpelling(read)) ?? read;
    const written = known.filter((other) => isWritten(inOneSpelling(other))).map(asKnown);
    // The service names nothing that is new to the shop, and may name just the ends of a range.
    const unread = written.filter((other) => between.includes(other) || !includesName(masters[field], other));
    const names = hints[field].length > 0 ? [...unread, ...hints[field].map(asKnown)] : written;
    // "Navy Blue" is not Blue, too, and "M-38" is not M.
    return names.filter((short) => !names.some((longer) => longer !== short && namedIn([longer])(short)));
  });
}

/** For the clerk, who may read more in the wording than the program does. */
export function openNamesNote(named: VariantNames, product: Product): string {
  const own = namesIn(activeSkus(product));
  const isOpen = (field: 'colorName' | 'sizeName') => own[field].length > 1 && named[field].length === 0;
  const open = [...(isOpen('colorName') ? ['colors'] : []), ...(isOpen('sizeName') ? ['sizes'] : [])];
  return open.length > 0 ? `All ${open.join(' and ')} are chosen, as none was recognised in the bill's wording.` : '';
}

/** Those of the sizes that lie within a range of the wording. "38-40-42" is a list, and "2/40" has no shirt's sizes. */
export function sizesInRanges(wording: string, sizes: readonly string[]): string[] {
  const isLikeThem = likeOneOf(sizes);
  const scales = SIZE_SCALES.map((names) => names.filter((name) => !isNumber(name) || isLikeThem(name)));
  const ranges = [...plainWording(wording).matchAll(RANGE)].flatMap(([, first = '', last = '']) => {
    const scale = scales.find((names) => names.includes(first) && names.includes(last));
    return scale ? { first, last, between: scale.slice(scale.indexOf(first), scale.indexOf(last)) } : [];
  });
  const between = ranges
    .filter(({ first, last }) => !ranges.some((other) => other.last === first || other.first === last))
    .flatMap((range) => range.between);
  return sizes.filter((size) => between.includes(inOneSpelling(size)));
}

/** A product that comes in 28 to 40 has no size in "5 POCKET", nor in "M FIT". */
function likeOneOf(own: readonly string[]): (name: string) => boolean {
  const numbers = own.filter(isNumber).map(Number);
  return (name) =>
    isNumber(name)
      ? Number(name) >= Math.min(...numbers) / 2 && Number(name) <= 2 * Math.max(...numbers)
      : numbers.length === 0;
}

function plainWording(wording: string): string {
  const text = wording.replace(ARTICLE, ' ').replace(AMOUNT, ' ');
  // In "2 L 2 XL" the digits count pieces, and there is no 2XL. A "3/4 SLEEVE" counts nothing.
  const hasCounts = /(?<!\d\/)\b\d\b(?!\/\d|[ -]?X(?!X))/i.test(text);
  return inOneSpelling(hasCounts ? text.replace(/\b\d[ -](?=X)/gi, ', ') : text);
}

function isNumber(name: string): boolean {
  return /^\d+$/.test(name);
}

/** Each word gets spaces of its own, so that the name also goes where it stands twice running. */
function withoutName(wording: string, name: string): string {
  const spaced = (text: string) => ` ${wordsOf(plainWording(text).replace(SHORTENED, ' ')).join('  ')} `;
  return spaced(wording).replaceAll(spaced(name), ' ');
}
