import type { ProductSku } from '#common/catalogue/product';
import type { MasterClient } from '#screens/shared/clients/master-client';

export type VariantMasterType = 'COLOR' | 'SIZE';

/** The values of a stored or a proposed variant. */
export interface Dimensions extends Pick<ProductSku, 'modelName' | 'colorId' | 'colorName' | 'sizeId' | 'sizeName'> {
  skuLabel?: string;
}

/** A model, color or size that a variant can take. */
export interface VariantChoice {
  id: string;
  name: string;
}

export function searchActiveMasters(client: MasterClient, masterType: VariantMasterType) {
  return client.search({ masterType, includeInactive: false, limit: 500 });
}

/** The colors or sizes that the variants carry, each once, under the name the variant knows it by. */
export function choicesOfVariants(variants: readonly Dimensions[], masterType: VariantMasterType): VariantChoice[] {
  return distinctChoices(
    variants.flatMap((variant) => {
      const [id, name] =
        masterType === 'COLOR' ? [variant.colorId, variant.colorName] : [variant.sizeId, variant.sizeName];
      return id ? [{ id, name: name ?? variant.skuLabel ?? '' }] : [];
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
