import { inject, Injectable } from '@angular/core';
import type { SkuInput } from '#common/catalogue/product';
import { MasterClient } from '#screens/shared/clients/master-client';
import { sameName } from '#screens/shared/format/names';
import { LIST_LIMIT, PurchaseLists } from '../../purchase-lists';
import type { NameCombination } from '../rows/name-combinations';

type VariantIdentity = Pick<SkuInput, 'modelName' | 'colorId' | 'sizeId'>;

/** Turns the names of a variant into the masters that a SKU needs, and creates those that are missing. */
@Injectable()
export class VariantMasters {
  private readonly client = inject(MasterClient);
  private readonly lists = inject(PurchaseLists);

  /** Answers a look-up for one save, which asks the core about each name once. */
  startLookUp(): (combination: NameCombination) => Promise<VariantIdentity> {
    const ids = new Map<string, string>();
    const idOf = async (masterType: 'COLOR' | 'SIZE', name: string | null) => {
      const key = `${masterType} ${name}`;
      if (name && !ids.has(key)) {
        ids.set(key, await this.ensureVariantMaster(masterType, name));
      }
      return name ? ids.get(key) : null;
    };
    return async ({ modelName, colorName, sizeName }) => ({
      modelName,
      colorId: await idOf('COLOR', colorName),
      sizeId: await idOf('SIZE', sizeName),
    });
  }

  private async ensureVariantMaster(masterType: 'COLOR' | 'SIZE', name: string): Promise<string> {
    const masters = await this.client.search({ masterType, query: name, limit: LIST_LIMIT });
    const existing = masters.find((master) => master.isActive && sameName(master.name, name));
    return (existing ?? (await this.lists.createMaster({ masterType, name }))).id;
  }
}
