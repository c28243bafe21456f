import { computed, inject, Injectable, signal, type WritableSignal } from '@angular/core';
import type { StockBatch, StockMovement } from '#common/inventory/stock-records';
import { InventoryClient } from '#screens/shared/clients/inventory-client';
import type { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import type { BatchItem } from '#screens/shared/stock/batch-items';
import { Sorting } from '#screens/shared/table/sorting';
import { batchComparison, type BatchSortField } from './batches/batch-order';
import { batchSearch, type SearchableBatch, searchableBatches } from './batches/batch-search';
import { nearestBatch, relatedVariants } from './batches/related-variants';
import { batchKey, itemWithBarcode, stockTotals } from './batches/stock-batch';

export type SourceFilter = 'ALL' | 'OPENING_STOCK' | 'PURCHASE';

/** The stock batches, the one that is open in the drawer, and the messages that all of its dialogs share. */
@Injectable()
export class InventoryStore {
  private readonly client = inject(InventoryClient);
  private readonly batchRequest = new LatestRequest();
  private readonly movementRequest = new LatestRequest();
  private readonly entries = signal<readonly SearchableBatch[]>([]);
  private readonly dialogFlags: WritableSignal<boolean>[] = [];

  readonly feedback = new Feedback();
  /** The success message of an action taken in the open drawer, which covers the page's banner. */
  readonly drawerSuccess = signal('');
  readonly loading = this.batchRequest.pending;
  /** Whether nothing is known of the stock. */
  readonly isUnknown = computed(() => this.batchRequest.failed() && this.entries().length === 0);
  readonly query = signal('');
  readonly sourceFilter = signal<SourceFilter>('ALL');
  readonly sorting = new Sorting<BatchSortField>();

  readonly selected = signal<StockBatch | undefined>(undefined);
  /** The search text when the batch was opened, if that was the barcode of one of its items. */
  readonly exactBarcode = signal('');
  /** The available item that this barcode stands for: the one that can be adjusted, corrected or deleted. */
  readonly availableItem = signal<BatchItem | undefined>(undefined);
  readonly movements = signal<readonly StockMovement[]>([]);
  readonly movementLoading = this.movementRequest.pending;

  readonly rows = computed(() => this.entries().map(({ batch }) => batch));
  // Sorting comes before the search, so that a keystroke sorts nothing.
  private readonly sorted = computed(() => {
    const order = this.sorting.order();
    const compare = order && batchComparison(order.field, order.direction);
    return compare ? this.entries().toSorted((left, right) => compare(left.batch, right.batch)) : this.entries();
  });
  readonly visibleRows = computed(() => {
    const source = this.sourceFilter();
    const matches = batchSearch(this.query());
    return this.sorted()
      .filter((entry) => (source === 'ALL' || entry.batch.sourceType === source) && matches(entry))
      .map(({ batch }) => batch);
  });
  readonly totals = computed(() => stockTotals(this.visibleRows()));
  /** Every batch of the selected batch's product. */
  readonly productRows = computed(() => {
    const productId = this.selected()?.productId;
    return this.rows().filter((batch) => batch.productId === productId);
  });
  readonly related = computed(() => relatedVariants(this.productRows()));

  constructor() {
    this.sorting.order.set({ field: 'date', direction: 'DESC' });
    readOnceConnected(this.batchRequest.failed, () => this.refresh());
  }

  refresh(): Promise<void> {
    return this.load(undefined, (entries) => this.entries.set(entries));
  }

  openRow(batch: StockBatch): Promise<void> {
    return this.select(batch, itemWithBarcode(batch, this.query().trim()));
  }

  async selectRelated(productSkuId: string): Promise<void> {
    const current = this.selected();
    const candidates = this.productRows().filter((batch) => batch.productSkuId === productSkuId);
    const batch = current && nearestBatch(candidates, current);
    if (batch) {
      await this.select(batch);
    }
  }

  closeDrawer(): void {
    this.movementRequest.cancel();
    this.selected.set(undefined);
    this.exactBarcode.set('');
    this.availableItem.set(undefined);
    this.movements.set([]);
    this.drawerSuccess.set('');
    this.dialogFlags.forEach((flag) => flag.set(false));
  }

  /** Whether one of the drawer's dialogs is open. It closes with the drawer, which a late reload can cause. */
  dialogFlag(): WritableSignal<boolean> {
    const flag = signal(false);
    this.dialogFlags.push(flag);
    return flag;
  }

  /** Runs an action, unless it is running already, and shows its failure. The last success message stays. */
  async attempt(busy: Busy, fallback: string, action: () => Promise<void>): Promise<void> {
    await busy.run(async () => {
      this.clearError();
      await action().catch((failure: unknown) => this.feedback.addFailure(failure, fallback));
    });
  }

  /** Announces a change of the stock, and loads the batches of the changed product again, or those of all. */
  finish(message: string, productId?: string): Promise<void> {
    this.feedback.succeed(message);
    this.drawerSuccess.set(this.selected() ? message : '');
    // An answer that is still on its way would be dropped, and it may hold more than this product.
    return productId && !this.loading() ? this.refreshProduct(productId) : this.refresh();
  }

  clearError(): void {
    this.feedback.error.set('');
  }

  private refreshProduct(productId: string): Promise<void> {
    return this.load(productId, (batches) =>
      this.entries.update((entries) => {
        const isOfProduct = ({ batch }: SearchableBatch) => batch.productId === productId;
        const others = entries.filter((entry) => !isOfProduct(entry));
        return others.toSpliced(entries.findIndex(isOfProduct), 0, ...batches);
      }),
    );
  }

  private async load(productId: string | undefined, show: (entries: SearchableBatch[]) => void): Promise<void> {
    this.clearError();
    await this.batchRequest.run(
      () => this.client.getStockBatches(productId),
      (batches) => {
        show(searchableBatches(batches));
        this.findSelectedAgain();
      },
      (failure) => this.feedback.addFailure(failure, 'Unable to load inventory.'),
    );
  }

  private findSelectedAgain(): void {
    const current = this.selected();
    const key = current && batchKey(current);
    const batch = this.productRows().find((row) => batchKey(row) === key);
    if (!batch) {
      this.closeDrawer();
      return;
    }
    this.selected.set(batch);
    this.availableItem.set(whileAvailable(itemWithBarcode(batch, this.exactBarcode())));
    void this.loadMovements(batch);
  }

  private select(batch: StockBatch, exactItem?: BatchItem): Promise<void> {
    this.selected.set(batch);
    this.exactBarcode.set(exactItem?.barcode ?? '');
    this.availableItem.set(whileAvailable(exactItem));
    this.movements.set([]);
    this.clearError();
    return this.loadMovements(batch);
  }

  private loadMovements({ productSkuId, sourceType, sourceId }: StockBatch): Promise<void> {
    return this.movementRequest.run(
      () => this.client.getBatchMovements(productSkuId, sourceType, sourceId),
      (movements) => this.movements.set(movements),
      (failure) => this.feedback.addFailure(failure, 'Unable to load stock movements.'),
    );
  }
}

function whileAvailable(item: BatchItem | undefined): BatchItem | undefined {
  return item?.status === 'AVAILABLE' ? item : undefined;
}
