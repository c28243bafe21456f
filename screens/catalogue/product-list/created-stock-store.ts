/*
 * Lists the stock items that share their source with a scanned one, and lets them be corrected or
 * deleted one by one. openCreatedStock fills the list and keeps the product for later label
 * lookups. An edit runs from startEdit, which records the values as they were, to
 * saveCreatedStockItem, which compares against them and sends the correction. Once the server has
 * accepted a change, the item is replaced in the local list and ProductsStore reloads its
 * products. Messages go through the feedback of ProductsStore.
 */
import { inject, Injectable, signal } from '@angular/core';
import type { Product } from '#common/catalogue/product';
import type { ItemState, StockBatch } from '#common/inventory/stock-records';
import { InventoryClient } from '#screens/shared/clients/inventory-client';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { NO_VALUE } from '#screens/shared/format/numbers';
import { Busy } from '#screens/shared/state/busy';
import { OpenedValues } from '#screens/shared/state/opened-values';
import { bestScannedMatches } from '#screens/shared/stock/barcode-candidates';
import { barcodeOf, type BatchItem, itemsOfBatches, scannedItem } from '#screens/shared/stock/batch-items';
import { CatalogueRights } from '../shared/catalogue-rights';
import { isZeroOrMore } from '../shared/checked-form';
import { itemUpdateNotice } from '../shared/item-update-notice';
import { ProductsStore } from './products-store';

interface ItemEdit {
  productSkuId: string;
  purchasePrice: number | null;
  sellingPrice: number | null;
}

interface CreatedItem extends ItemEdit {
  id: string;
  barcode: string;
  /**
   * REMOVED is set here after a deletion, so that the item stays in the list but can no longer be
   * changed.
   */
  status: ItemState | 'REMOVED';
  skuLabel: string;
  scanned: boolean;
  /** What is being typed, while the item's line is in edit. */
  edit: ItemEdit | null;
  /**
   * The values at the start of the edit, against which the typed ones are compared. It is an empty
   * placeholder until startEdit.
   */
  opened: OpenedValues<ItemEdit>;
}

/** The items that were received together with a scanned one. They are a snapshot, kept in step with each correction. */
@Injectable()
export class CreatedStockStore {
  private readonly inventory = inject(InventoryClient);
  private readonly boxes = inject(MessageBoxes);
  private readonly rights = inject(CatalogueRights);
  private readonly list = inject(ProductsStore);

  readonly feedback = this.list.feedback;
  readonly createdStockSaving = new Busy();
  readonly createdStockContext = signal<{ product: Product; source: StockBatch } | null>(null);
  readonly items = signal<readonly CreatedItem[]>([]);

  async openCreatedStock(product: Product): Promise<void> {
    const text = this.list.currentSearch();
    if (!text) {
      this.feedback.warn('Scan or search a physical barcode first, then open Created Stock.');
      return;
    }
    await this.feedback.attempt('Unable to load created stock.', async () => {
      const items = itemsOfBatches(await this.inventory.getStockBatches(product.id));
      const scanned = scannedItem(bestScannedMatches(items, barcodeOf, text));
      const source = scanned?.batch;
      // The search found no item of this product. Returning here leaves the items and the context
      // of an earlier opening as they were.
      if (!source) {
        this.feedback.refuse('The current search is not a physical barcode for this product.');
        return;
      }
      // Matching by source rather than by batch also brings in items from other batches of the
      // same source. Type and id must both agree.
      const together = items.filter(
        ({ batch }) => batch.sourceType === source.sourceType && batch.sourceId === source.sourceId,
      );
      // The mark goes by object identity, so scannedItem has to hand back an element of this very
      // list.
      this.items.set(together.map((item) => createdItem(item, item === scanned)));
      this.createdStockContext.set({ product, source });
    });
  }

  startEdit(item: CreatedItem): void {
    if (this.rights.manageProducts()) {
      const { productSkuId, purchasePrice, sellingPrice } = item;
      const edit = { productSkuId, purchasePrice, sellingPrice };
      // The recorded values get a copy of their own; sharing one object would let typing alter
      // both sides, and no change would be noticed.
      this.change(item, { opened: new OpenedValues({ ...edit }), edit });
    }
  }

  cancelEdit(item: CreatedItem): void {
    this.change(item, { edit: null });
  }

  async saveCreatedStockItem(item: CreatedItem): Promise<void> {
    const { edit } = item;
    // startEdit checks the right but not the status, so an item that is not available can be
    // opened for edit yet is stopped here.
    if (!edit || !this.rights.manageProducts() || item.status !== 'AVAILABLE') {
      return;
    }
    await this.createdStockSaving.run(() =>
      this.feedback.attempt('Unable to update stock item.', () => this.update(item, edit)),
    );
  }

  async deleteCreatedStockItem(item: CreatedItem): Promise<void> {
    if (!this.rights.deleteProducts() || item.status !== 'AVAILABLE') {
      return;
    }
    const question = [
      'Delete this physical stock item?',
      '',
      `Barcode: ${item.barcode || NO_VALUE}`,
      `Variant: ${item.skuLabel}`,
      '',
      'Available stock will reduce by 1. Printed barcode history will be retained.',
    ];
    if (await this.boxes.confirm(question.join('\n'), { danger: true })) {
      await this.feedback.attempt('Unable to delete stock item.', async () => {
        await this.inventory.removeItem({ productItemId: item.id, reason: 'Deleted from Products · Created Stock' });
        // Reached only when the removal succeeded; if it throws, the item keeps its status.
        this.change(item, { status: 'REMOVED' });
        // The reload is not awaited, so the deletion does not wait for the product list.
        void this.list.loadProducts();
      });
    }
  }

  private async update(item: CreatedItem, edit: ItemEdit): Promise<void> {
    // The throw ends the save before anything is sent, and the line stays in edit with what was
    // typed.
    if (![edit.purchasePrice, edit.sellingPrice].every(isZeroOrMore)) {
      throw new Error('Enter valid purchase and selling prices.');
    }
    if (!item.opened.isChanged(edit)) {
      // Nothing was changed, so the edit is closed without a request, a reprint or a reload.
      this.cancelEdit(item);
      return;
    }
    const { productSkuId: targetProductSkuId, ...prices } = item.opened.takeChanges(edit);
    const result = await this.inventory.updateItems({
      productItemIds: [item.id],
      ...prices,
      targetProductSkuId,
      reason: 'Corrected from Products · Created Stock',
      reprint: true,
    });
    // The item may have been moved to another SKU, whose label is looked up in the product kept at
    // opening. If it is not found there, the old label stays.
    const skuLabel =
      this.createdStockContext()?.product.skus.find(({ id }) => id === edit.productSkuId)?.skuLabel ?? item.skuLabel;
    // One item id was sent, so its barcode is the first in the result. The typed SKU and prices
    // become the item's own, and a null edit closes the line.
    this.change(item, { ...edit, skuLabel, barcode: result.barcodes[0] ?? '', edit: null });
    void this.list.loadProducts();
    // A notice appears only when printing failed or at least one item was relabelled; it does not
    // hold up the save.
    if (result.printError || result.relabelCount > 0) {
      void this.boxes.alert(itemUpdateNotice(result));
    }
  }

  private change({ id }: CreatedItem, changes: Partial<CreatedItem>): void {
    // The item is found by id because each change replaces the object, so the one a caller holds
    // may be outdated.
    this.items.update((items) => items.map((item) => (item.id === id ? { ...item, ...changes } : item)));
  }
}

function createdItem({ id, barcode, status, batch }: BatchItem, scanned: boolean): CreatedItem {
  // SKU, label and prices belong to the batch, so items of one batch start out with the same
  // values.
  const { productSkuId, skuLabel, purchaseCost: purchasePrice, sellingPrice } = batch;
  return {
    id,
    barcode,
    status,
    productSkuId,
    skuLabel,
    purchasePrice,
    sellingPrice,
    scanned,
    edit: null,
    opened: new OpenedValues({}),
  };
}
