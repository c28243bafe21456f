// Which of a product's variants the wording of a bill's line means.
import { namedIn, wordsOf } from '#common/catalogue/name-words';
import type { Product } from '#common/catalogue/product';
import { includesName, uniqueNames } from '#screens/shared/format/names';
import { namesOccurringIn, withoutName } from '../reading/bill-matching';
import { activeSkus, hasNames, NAME_FIELDS, namesBy, namesIn, type VariantNames } from '../rows/name-combinations';

/** "M-2XL" and "28 to 36" mean what lies between, too. "XL-42" is one size. */
const SIZE_RANGE = /\b(?:(?:\d?x*[sl]|m) ?(?:-|–|to) ?(?:\d?x*[sl]|m)|\d{1,2} ?(?:-|–|to) ?\d{1,2})\b/i;
const SIZE = /^(\d?x*[sl]|m|\d{1,2})$/;
const SHADE = /^(light|dark|sky|navy|royal|bottle|pale|deep|baby|off)$/;
const ALL_KINDS = /\b(assorted|assort|asst|mixed|mix|all)\b/i;
const NO_COLOR = /^(to|pcs?|nos?|sets?|colou?rs?|sizes?|\d+)$/;

/**
 * "Dupatta Red" leaves out the other colors. What the wording does not tell stays open. Null if it tells a color or size
 * that neither the product nor the shop knows.
 */
export function namesMeant(
  wording: string,
  product: Product,
  shopNamesOf: (field: 'colorName' | 'sizeName') => readonly string[],
): VariantNames | null {
  const text = withoutName(wording, product.productName);
  const own = namesIn(activeSkus(product));
  const isRange = SIZE_RANGE.test(wording) && !own.sizeName.some((name) => SIZE_RANGE.test(name));
  const named = namesBy((field) => {
    const shopNames = field === 'modelName' || own[field].length === 0 ? [] : shopNamesOf(field);
    const names = namesOccurringIn(text, uniqueNames([...own[field], ...shopNames]));
    // "Navy Blue" is not Blue, too.
    const meant = names.filter((name) => !names.some((longer) => longer !== name && namedIn([longer])(name)));
    return field === 'sizeName' && isRange ? sizesBetween(meant, own.sizeName) : meant;
  });

  const rest = NAME_FIELDS.flatMap((field) => named[field]).reduce(withoutName, text);
  const unknown = wordsOf(rest).filter((word) => !(isRange && SIZE.test(word)));
  const isOpen = (field: 'colorName' | 'sizeName') => own[field].length > 0 && named[field].length === 0;
  const tellsColor = isOpen('colorName') && hasNames(named) && unknown.some((word) => !NO_COLOR.test(word));
  const tellsShade = own.colorName.length > 0 && unknown.some((word) => SHADE.test(word));
  const tellsSize = isOpen('sizeName') && unknown.some((word) => SIZE.test(word));
  return (tellsColor || tellsShade || tellsSize) && !ALL_KINDS.test(wording) ? null : named;
}

/** In the product's own order. An end that it lacks is named alone, and one that nobody knows leaves the range open. */
function sizesBetween(ends: readonly string[], own: readonly string[]): readonly string[] {
  const lacking = ends.filter((end) => !includesName(own, end));
  const positions = ends.map((end) => own.indexOf(end));
  const isWhole = lacking.length === 0 && ends.length === 2;
  return isWhole ? own.slice(Math.min(...positions), Math.max(...positions) + 1) : lacking;
}
