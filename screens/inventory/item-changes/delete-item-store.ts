/*
 * Deletes the available item once a reason is given. The inventory store supplies the item, shows
 * a failure and reloads the product after a success.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { InventoryClient } from '#screens/shared/clients/inventory-client';
import { Busy } from '#screens/shared/state/busy';
import { removalNotice } from '#screens/shared/stock/removal-notice';
import { InventoryRights } from '../inventory-rights';
import { InventoryStore } from '../inventory-store';

/** Removes the exact item from the inventory. */
@Injectable()
export class DeleteItemStore {
  private readonly client = inject(InventoryClient);
  private readonly inventory = inject(InventoryStore);
  private readonly rights = inject(InventoryRights);

  readonly open = this.inventory.dialogFlag();
  readonly reason = signal('');
  readonly deleting = new Busy();
  readonly canOpen = computed(() => this.rights.canDelete() && this.inventory.availableItem() !== undefined);

  openDelete(): void {
    if (this.canOpen()) {
      this.reason.set('');
      this.inventory.clearError();
      this.open.set(true);
    }
  }

  async deleteItem(): Promise<void> {
    const item = this.inventory.availableItem();
    // Trimmed before the check, so a reason of blanks alone counts as missing and nothing is sent.
    const reason = this.reason().trim();
    if (!item || !reason) {
      return;
    }
    await this.inventory.attempt(this.deleting, 'Unable to delete this inventory item.', async () => {
      const removed = await this.client.removeItem({ productItemId: item.id, reason });
      // The drawer closes only after the removal has succeeded, which also resets this dialog's
      // flag. The item was read earlier because closing clears it, and the notice and the reload
      // still need it.
      this.inventory.closeDrawer();
      await this.inventory.finish(removalNotice(item, removed), item.batch.productId);
    });
  }
}
