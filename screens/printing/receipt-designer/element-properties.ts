/*
 * Gathers what the properties panel shows for the selected element: its label, the policy values
 * and the row it belongs to. The values are derived from the designer store, so they change with
 * the selection and the design.
 */
import { Component, computed, inject } from '@angular/core';
import { DEFAULT_EXCHANGE_PERIOD_DAYS } from '#common/receipts/design-defaults';
import { UI_KIT } from '#screens/shared/ui-kit';
import { FORM_CONTROLS } from '../controls/form-controls';
import { ElementAppearance } from './element-appearance';
import { ReceiptBarcodeProperties } from './receipt-barcode-properties';
import { ReceiptDesignerStore } from './receipt-designer-store';
import { RECEIPT_ELEMENTS, rowOf } from './receipt-elements';
import { widthTableOf } from './row-widths';
import { shownRowStyle } from './shown-values';

@Component({
  selector: 'app-element-properties',
  imports: [UI_KIT, FORM_CONTROLS, ElementAppearance, ReceiptBarcodeProperties],
  templateUrl: './element-properties.html',
})
export class ElementProperties {
  protected readonly store = inject(ReceiptDesignerStore);
  protected readonly label = computed(
    () => RECEIPT_ELEMENTS.find(({ id }) => id === this.store.selectedElement())?.label,
  );

  /**
   * The default comes first so that a period in the design replaces it; a design without that key
   * shows the default.
   */
  protected readonly policy = computed(() => ({
    exchangePeriodDays: DEFAULT_EXCHANGE_PERIOD_DAYS,
    ...this.store.design(),
  }));

  /**
   * An element without a row gives a falsy value instead of an object, so check it before reading
   * the style or widths.
   */
  protected readonly row = computed(() => {
    const id = rowOf(this.store.selectedElement());
    const design = this.store.design();
    return id && { id, style: shownRowStyle(design, id), widths: widthTableOf(design, id) };
  });
}
