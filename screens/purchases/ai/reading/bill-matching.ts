import type { Product } from '#common/catalogue/product';
import type { AiBillLine } from '#common/purchases/ai-bill';
import { normalized } from '../../names';
import { namesBy, type VariantNames } from '../rows/name-combinations';
import { createRow, type ReviewRow } from '../rows/review-row';
import { applyProductToRow } from '../rows/row-mapping';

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
  const text = textOf(line);
  return (
    products.find(({ productName }) => candidates.includes(plain(productName))) ??
    products
      .filter(({ productName }) => productName.trim().length >= 2 && text.includes(plain(productName)))
      .sort((first, second) => second.productName.length - first.productName.length)[0]
  );
}

/** The product's own name is taken out first, so that a "Red Shirt" gives no hint of the color. */
function deriveVariantHints(line: AiBillLine, product: Product | undefined, known: KnownNames): VariantNames {
  const text = plain(textOf(line).replace(plain(product?.productName ?? line.suggestedProductName), ' '));
  const mastersIn = (masterNames: string[], readNames: string[]) => {
    const occurring = namesOccurringIn(text, masterNames);
    return occurring.length > 0 ? occurring : readNames.filter((name) => masterNames.map(plain).includes(plain(name)));
  };
  const modelNames = product?.skus.flatMap((sku) => sku.modelName || []) ?? [];
  const hints = {
    modelName: [...line.modelNames, ...namesOccurringIn(text, modelNames)],
    colorName: mastersIn(known.colorNames, line.colorNames),
    sizeName: mastersIn(known.sizeNames, line.sizeNames),
  };
  return namesBy((field) => hints[field]);
}

/** Longest first, and only as whole words. */
function namesOccurringIn(text: string, names: readonly string[]): string[] {
  const standsAlone = (name: string) => {
    const escaped = name.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
    return text.includes(name) && new RegExp(`(?<![a-z0-9])${escaped}(?![a-z0-9])`).test(text);
  };
  return names.filter((name) => standsAlone(plain(name))).sort((first, second) => second.length - first.length);
}

function textOf(line: AiBillLine): string {
  return plain(`${line.description} ${line.suggestedProductName}`);
}

function plain(text: string | undefined): string {
  return normalized(text).replace(/\s+/g, ' ');
}
