/*
 * Loads the variants an item could belong to, then moves it to the chosen one. Opening is
 * asynchronous here: the dialog appears only after the variants have arrived and the same item is
 * still the available one. Saving closes the drawer before the stock is loaded again.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import type { CorrectionVariant } from '#common/inventory/stock-changes';
import { InventoryClient } from '#screens/shared/clients/inventory-client';
import { Busy } from '#screens/shared/state/busy';
import { InventoryRights } from '../inventory-rights';
import { InventoryStore } from '../inventory-store';

/** Moves the exact item to another variant of its product. */
@Injectable()
export class CorrectItemStore {
  private readonly client = inject(InventoryClient);
  private readonly inventory = inject(InventoryStore);
  private readonly rights = inject(InventoryRights);
  /**
   * Separate from saving, so that loading the variants does not count as a save in progress.
   */
  private readonly opening = new Busy();

  readonly open = this.inventory.dialogFlag();
  readonly variants = signal<readonly CorrectionVariant[]>([]);
  readonly targetSkuId = signal('');
  readonly reason = signal('');
  readonly saving = new Busy();
  readonly canOpen = computed(() => this.rights.canEdit() && this.inventory.availableItem() !== undefined);
  readonly canSave = computed(() => this.targetSkuId() !== '' && this.reason().trim() !== '');

  async openCorrection(): Promise<void> {
    const batch = this.inventory.selected();
    const item = this.inventory.availableItem();
    // canOpen requires an available item, so item is defined from here on. The id comparison below
    // relies on that: two undefined ids would be equal and would open the dialog over a closed
    // drawer.
    if (!batch || !this.canOpen()) {
      return;
    }
    this.targetSkuId.set('');
    this.reason.set('');
    await this.inventory.attempt(this.opening, 'Unable to load the variants of this product.', async () => {
      const variants = await this.client.getCorrectionVariants(batch.productId);
      // The item's present variant is left out, since moving it there would change nothing.
      this.variants.set(variants.filter(({ id }) => id !== batch.productSkuId));
      // The drawer may have been closed while the variants were on their way.
      this.open.set(this.inventory.availableItem()?.id === item?.id);
    });
  }

  async saveCorrection(): Promise<void> {
    const item = this.inventory.availableItem();
    if (!item || !this.canSave()) {
      return;
    }
    await this.inventory.attempt(this.saving, 'Unable to correct this physical item.', async () => {
      const { barcode, fromSkuLabel, toSkuLabel } = await this.client.correctItem({
        productItemId: item.id,
        targetProductSkuId: this.targetSkuId(),
        reason: this.reason().trim(),
      });
      // Closing clears availableItem, which is why item was read beforehand. With nothing
      // selected, finish leaves the drawer's own success message empty.
      this.inventory.closeDrawer();
      const replaceLabel = 'replace its label with the one that is ready in Barcode Center.';
      const wasPrinted = item.batch.printedBulkMoveProductItemIds.includes(item.id);
      // With a shared barcode the message names the new one and asks for a new label. Otherwise a
      // printed item gives "Barcode retained: replace its label…", and an unprinted one just
      // "Barcode retained."
      const outcome = item.batch.sharesBarcode
        ? `Its barcode is now ${barcode}: ${replaceLabel}`
        : `Barcode retained${wasPrinted ? `: ${replaceLabel}` : '.'}`;
      await this.inventory.finish(
        `${item.barcode || 'Item'} corrected from ${fromSkuLabel} to ${toSkuLabel}. ${outcome}`,
        item.batch.productId,
      );
    });
  }
}
