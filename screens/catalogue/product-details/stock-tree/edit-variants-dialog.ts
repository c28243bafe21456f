import { Component, inject, input } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { ProductDetailsStore } from '../product-details-store';
import { ChoiceSelect } from './choice-select';
import { CorrectionDialog } from './correction-dialog';
import { type VariantEdit, StockCorrections } from './stock-corrections';
import { barcodeSummary } from './stock-nodes';

@Component({
  selector: 'app-edit-variants-dialog',
  imports: [UI_KIT, ChoiceSelect, CorrectionDialog],
  templateUrl: './edit-variants-dialog.html',
})
export class EditVariantsDialog {
  readonly edit = input.required<VariantEdit>();

  protected readonly details = inject(ProductDetailsStore);
  protected readonly corrections = inject(StockCorrections);
  protected readonly barcodeSummary = barcodeSummary;
  protected readonly numberColumns = [
    { name: 'quantity', label: 'Qty', step: 1 },
    { name: 'purchasePrice', label: 'Purchase', step: 0.01 },
    { name: 'sellingPrice', label: 'Selling', step: 0.01 },
  ] as const;
}
