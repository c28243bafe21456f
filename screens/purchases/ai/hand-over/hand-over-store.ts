import { DestroyRef, inject, Injectable } from '@angular/core';
import { InventoryClient } from '#screens/shared/clients/inventory-client';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { failureText } from '#screens/shared/format/failure-text';
import { countOf } from '#screens/shared/format/numbers';
import { Busy } from '#screens/shared/state/busy';
import { LEAVE_OR_STAY } from '#screens/shared/state/unsaved-work';
import type { DraftLine } from '../../draft/purchase-draft';
import { PurchaseDraftStore } from '../../draft/purchase-draft-store';
import { quantityOf, type VariantValues } from '../../draft/variant-values';
import { PurchaseLists } from '../../purchase-lists';
import { BillReadingStore } from '../reading/bill-reading-store';
import { ReviewStore } from '../review-store';
import { withVariantEdit } from '../rows/row-edits';
import { StructureTableStore } from '../table/structure-table-store';
import { purchaseLinesForRow } from './draft-lines';

/** Opens the next screen, which for opening stock shows the message. */
type Leave = (successMessage?: string) => Promise<void>;

/** The pieces of one SKU at one pair of prices. */
interface StockEntry extends Omit<VariantValues, 'marginPercent'> {
  productSkuId: string;
  rowIds: string[];
}

/** Hands the reviewed rows to the purchase being entered, or records them as opening stock. */
@Injectable()
export class HandOverStore {
  private readonly visit = inject(DestroyRef);
  private readonly boxes = inject(MessageBoxes);
  private readonly inventory = inject(InventoryClient);
  private readonly drafts = inject(PurchaseDraftStore);
  private readonly lists = inject(PurchaseLists);
  private readonly review = inject(ReviewStore);
  private readonly reading = inject(BillReadingStore);
  private readonly table = inject(StructureTableStore);

  /** All opening stock of one sheet, also over several presses. */
  private readonly sourceId = crypto.randomUUID();
  /** The sources of SKUs whose answer never came. They may be stocked, so the next press names the same source again. */
  private readonly unanswered = new Map<string, string>();

  /** The lines are handed over, and only the way out of the screen is left. */
  private applied = false;

  readonly busy = new Busy();

  async confirmPurchase(leave: Leave): Promise<void> {
    if (!this.table.commitStructureCellEdit() || this.review.productSaving.active()) {
      return;
    }
    await this.busy.run(async () => {
      const lines = this.checkedLines();
      if (lines.length > 0) {
        await (this.review.openingStockMode ? this.applyOpeningStock(lines, leave) : this.addToPurchase(lines, leave));
      }
    });
  }

  /** Whether leaving now would lose reviewed lines. */
  losesLines(): boolean {
    return !this.applied && this.review.totalQuantity() > 0;
  }

  async confirmLeave(): Promise<boolean> {
    const stockQuestion = this.busy.active()
      ? 'Opening stock is still being added. Leave now, and leave out the lines that are not in stock yet?'
      : 'These stock lines are not applied yet. Leave without them?';
    const question = this.review.openingStockMode
      ? stockQuestion
      : 'These lines are not in the purchase yet. Leave without them?';
    return !this.losesLines() || this.boxes.confirm(question, LEAVE_OR_STAY);
  }

  /** None when a row is not ready; the first such row is then named in the banner. */
  private checkedLines(): DraftLine[] {
    const rows = this.review.rows();
    const issues = this.review.issues();
    const [unready] = this.review.blockingRows();
    if (unready) {
      const name = unready.productName || unready.supplierDescription;
      this.review.feedback.refuse(`SL ${unready.supplierLineNumber} - ${name}: ${issues.get(unready.id)}`);
      return [];
    }
    this.review.feedback.clear();
    return rows.flatMap((row) => purchaseLinesForRow(row, this.lists.product(row.productId)));
  }

  private async addToPurchase(lines: DraftLine[], leave: Leave): Promise<void> {
    const source = this.reading.sourceFileName();
    // Unless the entry screen sent the user here, the store holds whichever purchase happened to be opened last.
    if (!this.drafts.isAiItemImportNavigation()) {
      this.drafts.createNew();
    }
    // A second press, after the entry screen failed to open, must not append the lines again.
    this.drafts.updateLines(this.drafts.lines().filter((held) => !this.review.row(held.id)));
    this.drafts.appendAiItems({ ...this.reading.billHeader(), notes: source && `AI source: ${source}`, lines });
    this.applied = true;
    this.applied = await this.review.feedback.attempt('AI purchase draft could not be saved.', leave);
  }

  /** Each entry is a request of its own, so a failure can leave the earlier ones stocked. */
  private async applyOpeningStock(lines: DraftLine[], leave: Leave): Promise<void> {
    const entries = stockEntriesOf(lines);
    const stocked: StockEntry[] = [];
    try {
      const movedSkuIds = await this.skuIdsWithMovements(entries);
      const existingCount = movedSkuIds.size;
      for (const entry of entries) {
        if (this.visit.destroyed) {
          throw new Error('Opening stock was not added completely.');
        }
        await this.addStock(entry, movedSkuIds.has(entry.productSkuId));
        movedSkuIds.add(entry.productSkuId);
        stocked.push(entry);
      }
      this.applied = true;
      await leave(successMessage(lines, entries, existingCount));
    } catch (failure) {
      this.applied = false;
      stocked.forEach((entry) => this.clearQuantity(entry));
      this.tell(failureText(failure, 'Opening stock could not be applied.') + this.keptStock(stocked));
    }
  }

  /** Also once the user has left the screen. */
  private tell(message: string): void {
    if (this.visit.destroyed) {
      void this.boxes.alert(message);
    } else {
      this.review.feedback.refuse(message);
    }
  }

  private keptStock(stocked: readonly StockEntry[]): string {
    const rows = this.review.rows().filter((row) => stocked.some((entry) => entry.rowIds.includes(row.id)));
    const done = rows.filter((row) => row.quantity === 0).map((row) => row.supplierLineNumber);
    const lines = done.length > 0 ? ` Lines in stock: ${done.join(', ')}.` : '';
    return rows.length > 0 ? ` Stock already added was kept and its quantities are now 0.${lines}` : '';
  }

  private async skuIdsWithMovements(entries: readonly StockEntry[]): Promise<Set<string>> {
    const skuIds = [...new Set(entries.map((entry) => entry.productSkuId))];
    const movements = await Promise.all(skuIds.map((id) => this.inventory.getMovements(id)));
    return new Set(skuIds.filter((_, position) => movements[position]?.length));
  }

  /** Only a SKU that never had stock takes opening stock. */
  private async addStock(entry: StockEntry, hasMovements: boolean): Promise<void> {
    const { productSkuId, quantity, purchasePrice, sellingPrice } = entry;
    const withSource = (text: string) => [text, this.reading.sourceFileName()].filter(Boolean).join(' · ');
    const newSourceId = hasMovements ? crypto.randomUUID() : this.sourceId;
    const sourceId = this.unanswered.get(productSkuId) ?? newSourceId;
    const stock = { productSkuId, quantity, sellingPrice, sourceId };
    this.unanswered.set(productSkuId, sourceId);
    if (hasMovements) {
      await this.inventory.addItems({ ...stock, purchasePrice, reason: withSource('AI Opening Stock import') });
    } else {
      const notes = withSource('AI Opening Stock');
      await this.inventory.createOpeningStock({ ...stock, unitCost: purchasePrice, notes });
    }
    this.unanswered.delete(productSkuId);
  }

  private clearQuantity({ rowIds, productSkuId }: StockEntry): void {
    const edit = { field: 'quantity', value: 0, mode: this.review.mode } as const;
    this.review.updateRows(rowIds, (row) =>
      withVariantEdit(row, this.lists.product(row.productId), [productSkuId], edit),
    );
  }
}

function stockEntriesOf(lines: readonly DraftLine[]): StockEntry[] {
  const entries = new Map<string, StockEntry>();
  for (const line of lines) {
    for (const { productSkuId, quantity, purchasePrice, sellingPrice } of line.variants) {
      const key = `${productSkuId} ${purchasePrice} ${sellingPrice}`;
      const entry = entries.get(key) ?? { productSkuId, purchasePrice, sellingPrice, quantity: 0, rowIds: [] };
      entries.set(key, { ...entry, quantity: entry.quantity + quantity, rowIds: [...entry.rowIds, line.id] });
    }
  }
  return [...entries.values()];
}

function successMessage(lines: readonly DraftLine[], entries: readonly StockEntry[], existing: number): string {
  const products = countOf(new Set(lines.map((line) => line.productId)).size, 'product');
  const skus = countOf(new Set(entries.map((entry) => entry.productSkuId)).size, 'SKU');
  return [
    `AI opening stock added: ${products} · ${skus} · ${quantityOf(entries)} pcs.`,
    ...(existing > 0 ? [`${countOf(existing, 'existing SKU')} received additional stock.`] : []),
    'Pending labels are ready in Barcode Center.',
  ].join(' ');
}
