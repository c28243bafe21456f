import { Component, inject, input } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { ProductDetailsStore } from '../product-details-store';
import { ChoiceSelect } from './choice-select';
import { CorrectionDialog } from './correction-dialog';
import { type Addition, StockCorrections } from './stock-corrections';

@Component({
  selector: 'app-add-stock-dialog',
  imports: [UI_KIT, ChoiceSelect, CorrectionDialog],
  templateUrl: './add-stock-dialog.html',
})
export class AddStockDialog {
  readonly addition = input.required<Addition>();

  protected readonly details = inject(ProductDetailsStore);
  protected readonly corrections = inject(StockCorrections);
}
