import { Component, computed, inject, input } from '@angular/core';
import type { StockBatch } from '#common/inventory/stock-records';
import { UI_KIT } from '#screens/shared/ui-kit';
import { type Fact, FactList } from '#screens/shared/ui/fact-list';
import { InventoryStore } from '../inventory-store';
import { BulkDestination } from './bulk-destination';
import { BulkMoveStore } from './bulk-move-store';
import { ScannedItems } from './scanned-items';
import { UnprintedStock } from './unprinted-stock';

@Component({
  selector: 'app-bulk-move-dialog',
  imports: [UI_KIT, BulkDestination, FactList, ScannedItems, UnprintedStock],
  templateUrl: './bulk-move-dialog.html',
  styles: '.om-choice { align-items: center; }',
})
export class BulkMoveDialog {
  readonly batch = input.required<StockBatch>();

  protected readonly inventory = inject(InventoryStore);
  protected readonly store = inject(BulkMoveStore);

  protected readonly summary = computed((): Fact[] => {
    const { method, status, reason, note } = this.store;
    return [
      { label: 'Product', value: this.batch().productName },
      { label: 'Selection', value: method() === 'PRINTED' ? 'Scanned printed items' : 'Unprinted pending stock' },
      { label: 'Destination', value: status() },
      { label: 'Reason', value: reason() },
      ...(note() ? [{ label: 'Note', value: note() }] : []),
    ];
  });
}
