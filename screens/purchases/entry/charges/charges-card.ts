import { Component, computed, inject, signal } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { NumberInput } from '#screens/shared/ui/number-input';
import { PurchaseDraftStore } from '../../draft/purchase-draft-store';
import { ChargesStore } from './charges-store';
import { ExpenseTypePicker } from './expense-type-picker';

@Component({
  selector: 'app-charges-card',
  imports: [UI_KIT, ExpenseTypePicker, NumberInput],
  templateUrl: './charges-card.html',
  styleUrl: './charges-card.css',
})
export class ChargesCard {
  protected readonly store = inject(ChargesStore);
  protected readonly drafts = inject(PurchaseDraftStore);
  protected readonly notesShown = signal(false);
  protected readonly hasCharge = computed(() => this.store.rows().some((row) => !row.discountMode && row.value > 0));
  protected readonly hasAttachment = computed(() => this.store.rows().some((row) => row.attachmentName));

  protected attachBill(rowId: string, chooser: HTMLInputElement): void {
    const file = chooser.files?.[0];
    if (file) {
      this.store.patchRow(rowId, { attachmentName: file.name });
    }
    chooser.value = '';
  }
}
