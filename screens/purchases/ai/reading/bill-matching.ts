import { namedIn, wordsOf } from '#common/catalogue/name-words';
import type { Product } from '#common/catalogue/product';
import type { AiBillLine } from '#common/purchases/ai-bill';
import { includesName, normalized } from '#screens/shared/format/names';
import { namesBy, type VariantNames } from '../rows/name-combinations';
import { createRow, type ReviewRow } from '../rows/review-row';
import { applyProductToRow } from '../rows/row-mapping';

/** Sizes such as XS or 3XL, and sizes such as 32. */
const SIZE_SCALES = [/^(\d?x*[sl]|m)$/i, /^\d{1,2}$/];

export interface KnownNames {
  products: readonly Product[];
  colorNames: string[];
  sizeNames: string[];
}

/** The row for a line that the AI service read, mapped as far as the line's words allow. */
export function rowOfAiLine(line: AiBillLine, known: KnownNames): ReviewRow {
  const product = matchAiProduct(line, known.products);
  const row = { ...createRow(line, known.products), hints: deriveVariantHints(line, product, known) };
  return product ? applyProductToRow(row, product) : row;
}

/** The product that the AI named, else the one with the longest name that stands in the line. */
function matchAiProduct(line: AiBillLine, products: readonly Product[]): Product | undefined {
  const suggested = plain(line.suggestedProductName);
  const candidates = [suggested, plain(suggested.split(/[;|]/)[0])].filter(Boolean);
  const standsInLine = namedIn([wordingOf(line)]);
  return (
    products.find(({ productName }) => candidates.includes(plain(productName))) ??
    products
      .filter(({ productName }) => productName.trim().length >= 2 && standsInLine(productName))
      .sort((first, second) => second.productName.length - first.productName.length)[0]
  );
}

/** The product's own name is taken out first, so that a "Red Shirt" gives no hint of the color. */
function deriveVariantHints(line: AiBillLine, product: Product | undefined, known: KnownNames): VariantNames {
  const text = withoutName(wordingOf(line), product?.productName ?? line.suggestedProductName);
  const mastersIn = (masterNames: string[], readNames: string[]) => {
    const occurring = namesOccurringIn(text, masterNames);
    return occurring.length > 0 ? occurring : readNames.filter((name) => masterNames.map(plain).includes(plain(name)));
  };
  const modelNames = product?.skus.flatMap((sku) => sku.modelName || []) ?? [];
  const sizeNames = mastersIn(known.sizeNames, line.sizeNames);
  // Left out, a size that is no master would have its pieces spread over the others.
  const unknownSizes = [...line.sizeNames, ...wordsOfSameScale(text, sizeNames)].filter(
    (name) => !includesName(known.sizeNames, name),
  );
  const hints = {
    modelName: [...line.modelNames, ...namesOccurringIn(text, modelNames)],
    colorName: mastersIn(known.colorNames, line.colorNames),
    sizeName: [...sizeNames, ...unknownSizes],
  };
  return namesBy((field) => hints[field]);
}

function wordsOfSameScale(text: string, sizeNames: readonly string[]): string[] {
  const scales = SIZE_SCALES.filter((scale) => sizeNames.some((name) => scale.test(name)));
  return wordsOf(text)
    .filter((word) => scales.some((scale) => scale.test(word)))
    .map((word) => word.toUpperCase());
}

/** Longest first, and only as whole words. */
export function namesOccurringIn(text: string, names: readonly string[]): string[] {
  return names.filter(namedIn([text])).sort((first, second) => second.length - first.length);
}

/** Each word gets spaces of its own, so that the name also goes where it stands twice running. */
export function withoutName(text: string, name: string): string {
  const spaced = (value: string) => ` ${wordsOf(value).join('  ')} `;
  return spaced(text).replaceAll(spaced(name), ' ');
}

export function wordingOf(line: AiBillLine): string {
  return plain(`${line.description} ${line.suggestedProductName}`);
}

function plain(text: string | undefined): string {
  return normalized(text).replace(/\s+/g, ' ');
}
