/*
 * Supplies the choices for editing the receipt barcode, with the designer store holding the
 * values.
 */
import { Component, inject } from '@angular/core';
import { plainOptions } from '../controls/edits';
import { FORM_CONTROLS } from '../controls/form-controls';
import { WEIGHTS } from './element-appearance';
import { ReceiptDesignerStore } from './receipt-designer-store';

@Component({
  selector: 'app-receipt-barcode-properties',
  imports: [FORM_CONTROLS],
  templateUrl: './receipt-barcode-properties.html',
})
export class ReceiptBarcodeProperties {
  protected readonly store = inject(ReceiptDesignerStore);
  protected readonly weights = WEIGHTS;
  /**
   * Choosing EAN8 makes the store's barcodeError return its message, while the other types leave
   * it empty.
   */
  protected readonly types = plainOptions(['CODE128', 'EAN13', 'EAN8', 'CODE39']);
}
