/*
 * Edits the barcode settings of one label field. The field comes in as an input, while changes go
 * out through the designer store shared with the page.
 */
import { Component, inject, input } from '@angular/core';
import type { FieldChoice, LabelField } from '#common/labels/layout';
import { optionsOf } from '../controls/edits';
import { FORM_CONTROLS } from '../controls/form-controls';
import { LabelDesignerStore } from './label-designer-store';
import { symbologyChanges } from './label-objects';

@Component({ selector: 'app-barcode-properties', imports: [FORM_CONTROLS], templateUrl: './barcode-properties.html' })
export class BarcodeProperties {
  readonly field = input.required<LabelField>();

  protected readonly store = inject(LabelDesignerStore);
  /**
   * The first text of a pair is the stored value and the second only its caption.
   */
  protected readonly symbologies = optionsOf(['CODE128', 'Code 128'], ['EAN13', 'EAN-13'], ['QR', 'QR Code']);
  protected readonly corrections = optionsOf(['L', 'Low'], ['M', 'Medium'], ['Q', 'Quartile'], ['H', 'High']);
  protected readonly textPositions = optionsOf(['BOTTOM', 'Bottom'], ['TOP', 'Top']);

  protected chooseSymbology(symbology: FieldChoice<'symbology'>): void {
    // The store is handed the whole set of changes that `symbologyChanges` derives from the
    // current field, in one update.
    this.store.update(symbologyChanges(this.field(), symbology));
  }
}
