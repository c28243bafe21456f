/** A SKU's label usually starts with its product's name; beside that name only the rest needs the room. */
export function shortSkuLabel({ skuLabel, productName }: { skuLabel: string; productName: string }): string {
  const prefix = `${productName} - `;
  return skuLabel.startsWith(prefix) ? skuLabel.slice(prefix.length) : skuLabel;
}
