import type { ProductSku } from '#common/catalogue/product';
import type { MasterClient } from '#screens/shared/clients/master-client';

export type VariantMasterType = 'COLOR' | 'SIZE';

/** A model, color or size that a variant can take. */
export interface VariantChoice {
  id: string;
  name: string;
}

export function searchActiveMasters(client: MasterClient, masterType: VariantMasterType) {
  return client.search({ masterType, includeInactive: false, limit: 500 });
}

/** The colors or sizes that the SKUs carry, each once, under the name the SKU knows it by. */
export function choicesOfSkus(skus: readonly ProductSku[], masterType: VariantMasterType): VariantChoice[] {
  return distinctChoices(
    skus.flatMap((sku) => {
      const [id, name] = masterType === 'COLOR' ? [sku.colorId, sku.colorName] : [sku.sizeId, sku.sizeName];
      return id ? [{ id, name: name ?? sku.skuLabel }] : [];
    }),
  );
}

export function distinctChoices(choices: readonly VariantChoice[]): VariantChoice[] {
  return choices.filter((choice, index) => choices.findIndex(({ id }) => id === choice.id) === index);
}

/** A variant's name where its model is told elsewhere, or does not matter. */
export function colorAndSizeLabel(variant: Pick<ProductSku, 'colorName' | 'sizeName' | 'skuLabel'>): string {
  return [variant.colorName, variant.sizeName].filter(Boolean).join(' / ') || variant.skuLabel || 'Standard';
}
