import { Component, inject, input, signal } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { CorrectionDialog } from './correction-dialog';
import { type ItemDeletion, StockCorrections } from './stock-corrections';

@Component({
  selector: 'app-delete-item-dialog',
  imports: [UI_KIT, CorrectionDialog],
  template: `
    <app-correction-dialog
      heading="Delete physical item"
      confirmLabel="Delete Item"
      look="danger"
      [incomplete]="!reason().trim()"
      (confirmed)="corrections.deleteItem(deletion(), reason())"
    >
      <p class="om-well om-row om-row--between">
        <strong class="om-code">{{ deletion().item.barcode || '—' }}</strong>
        <span class="om-muted om-truncate">{{ deletion().item.batch.skuLabel }}</span>
      </p>
      <app-field
        label="Reason"
        required
        hint="Available stock will reduce by 1. Printed barcode history will be retained."
      >
        <input class="om-input" maxlength="500" [(ngModel)]="reason" />
      </app-field>
    </app-correction-dialog>
  `,
})
export class DeleteItemDialog {
  readonly deletion = input.required<ItemDeletion>();

  protected readonly corrections = inject(StockCorrections);
  protected readonly reason = signal('');
}
