/*
 * Offers the price members of the selected object and sends each choice to the store as one
 * update. Members that depend on each other are written together, so the layout never holds half
 * of a choice.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { LabelField } from '#common/labels/layout';
import { optionsOf } from '../controls/edits';
import { FORM_CONTROLS } from '../controls/form-controls';
import { LabelDesignerStore } from './label-designer-store';
import { decimalPlacesOf } from './label-objects';

/** Editable for an MRP; for the selling price it only tells how the price prints. */
@Component({ selector: 'app-price-properties', imports: [FORM_CONTROLS], templateUrl: './price-properties.html' })
export class PriceProperties {
  readonly field = input.required<LabelField>();

  protected readonly store = inject(LabelDesignerStore);
  protected readonly decimalPlaces = computed(() => decimalPlacesOf(this.field()));
  protected readonly sources = optionsOf(['SELLING', 'Selling price'], ['MRP', 'MRP']);
  protected readonly positions = optionsOf(['BEFORE', 'Before'], ['AFTER', 'After']);
  protected readonly currencies = optionsOf(
    ['NONE', 'None'],
    ['RUPEE', '₹ embedded bitmap'],
    ['RS', 'Rs.'],
    ['CUSTOM', 'Custom'],
  );

  /**
   * Sets both flags at once, since choosing one source has to switch the other off.
   */
  protected chooseSource(source: 'SELLING' | 'MRP'): void {
    this.store.update({ useMRP: source === 'MRP', useSellingPrice: source === 'SELLING' });
  }

  /**
   * A count of 2 turns decimals on, 0 turns them off. An emptied entry turns them off as well, so
   * that decimalPlacesOf reads it as 0 and not as its default of 2.
   */
  protected setDecimals(decimalPlaces: number | null): void {
    this.store.update({ decimalPlaces, showDecimals: (decimalPlaces ?? 0) > 0 });
  }
}
