import { Component, inject, input } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { ProductDetailsStore } from '../product-details-store';
import { ChoiceSelect } from './choice-select';
import { CorrectionDialog } from './correction-dialog';
import { type ItemEdit, StockCorrections } from './stock-corrections';

@Component({
  selector: 'app-edit-item-dialog',
  imports: [UI_KIT, ChoiceSelect, CorrectionDialog],
  templateUrl: './edit-item-dialog.html',
})
export class EditItemDialog {
  readonly edit = input.required<ItemEdit>();

  protected readonly details = inject(ProductDetailsStore);
  protected readonly corrections = inject(StockCorrections);
}
