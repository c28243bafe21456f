/*
 * Guards, collects and saves the change of one available item to another status. The item comes
 * from the inventory store, which also runs the request, shows its failure and reloads the stock
 * afterwards.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import type { AdjustmentInput } from '#common/inventory/stock-changes';
import { InventoryClient } from '#screens/shared/clients/inventory-client';
import { Busy } from '#screens/shared/state/busy';
import { InventoryRights } from '../inventory-rights';
import { InventoryStore } from '../inventory-store';

/** Takes the exact item out of the available stock. */
@Injectable()
export class AdjustItemStore {
  private readonly client = inject(InventoryClient);
  private readonly inventory = inject(InventoryStore);
  private readonly rights = inject(InventoryRights);

  /**
   * The flag is registered with the inventory store, so closing the drawer closes this dialog too.
   */
  readonly open = this.inventory.dialogFlag();
  readonly status = signal<AdjustmentInput['targetStatus'] | ''>('');
  readonly note = signal('');
  readonly saving = new Busy();
  readonly canOpen = computed(() => this.rights.canAdjust() && this.inventory.availableItem() !== undefined);

  openAdjustment(): void {
    if (this.canOpen()) {
      this.status.set('');
      this.note.set('');
      this.inventory.clearError();
      this.open.set(true);
    }
  }

  async saveAdjustment(): Promise<void> {
    const item = this.inventory.availableItem();
    const targetStatus = this.status();
    if (!item || !targetStatus) {
      return;
    }
    await this.inventory.attempt(this.saving, 'Unable to save stock adjustment.', async () => {
      await this.client.createAdjustment({ productItemId: item.id, targetStatus, notes: this.note() });
      // Reached only once the request has succeeded; after a failure the dialog stays open with
      // its input.
      this.open.set(false);
      // Cleared before the reload, so that canOpen turns false at once and a second save finds no
      // item.
      this.inventory.availableItem.set(undefined);
      await this.inventory.finish(`${item.barcode} moved from AVAILABLE to ${targetStatus}.`, item.batch.productId);
    });
  }
}
