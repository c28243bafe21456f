import { namedIn } from '#common/catalogue/name-words';
import type { Product } from '#common/catalogue/product';
import type { AiBillLine } from '#common/purchases/ai-bill';
import { normalized } from '#screens/shared/format/names';
import { namesMeant } from '../mapping/names-meant';
import { namesBy } from '../rows/name-combinations';
import { createRow, type ReviewRow } from '../rows/review-row';
import { applyProductToRow } from '../rows/row-mapping';

export interface KnownNames {
  products: readonly Product[];
  colorNames: string[];
  sizeNames: string[];
}

/** The row for a line that the AI service read, mapped as far as the line's words allow. */
export function rowOfAiLine(line: AiBillLine, { products, colorNames, sizeNames }: KnownNames): ReviewRow {
  const read = { modelName: line.modelNames, colorName: line.colorNames, sizeName: line.sizeNames };
  const row = { ...createRow(line, products), hints: namesBy((field) => read[field]) };
  const product = matchAiProduct(line, products);
  if (!product) {
    return row;
  }
  const hints = namesMeant(row, product, { colorName: colorNames, sizeName: sizeNames });
  return applyProductToRow({ ...row, hints }, product);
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

export function wordingOf(line: AiBillLine): string {
  return plain(`${line.description} ${line.suggestedProductName}`);
}

function plain(text: string | undefined): string {
  return normalized(text).replace(/\s+/g, ' ');
}
