import { computed, inject, Injectable, signal } from '@angular/core';
import type { BulkAdjustmentInput } from '#common/inventory/stock-changes';
import type { StockBatch } from '#common/inventory/stock-records';
import { sum } from '#common/plain-values';
import { InventoryClient } from '#screens/shared/clients/inventory-client';
import { countOf } from '#screens/shared/format/numbers';
import { Busy } from '#screens/shared/state/busy';
import { itemsOfBatches } from '#screens/shared/stock/batch-items';
import { batchKey } from '../batches/stock-batch';
import { InventoryRights } from '../inventory-rights';
import { InventoryStore } from '../inventory-store';
import { bulkMoveLine, judgeBulkScan } from './bulk-selection';

type SelectionMethod = BulkAdjustmentInput['selectionMethod'];

/** Takes several items of the selected batch's product out of the available stock, scanned or counted. */
@Injectable()
export class BulkMoveStore {
  private readonly client = inject(InventoryClient);
  private readonly inventory = inject(InventoryStore);
  private readonly rights = inject(InventoryRights);
  private readonly bulkSelectedIds = signal<readonly string[]>([]);
  private readonly bulkValues = signal<Readonly<Record<string, number>>>({});

  readonly open = this.inventory.dialogFlag();
  readonly step = signal<'CHOOSE' | SelectionMethod | 'CONFIRM'>('CHOOSE');
  readonly method = signal<SelectionMethod>('PRINTED');
  readonly status = signal<BulkAdjustmentInput['targetStatus']>('DAMAGED');
  readonly reason = signal('Damage');
  readonly note = signal('');
  readonly scanError = signal('');
  readonly saving = new Busy();

  readonly unprintedRows = computed(() =>
    this.inventory.productRows().filter((batch) => batch.unprintedBulkMoveProductItemIds.length > 0),
  );
  readonly bulkSelectedItems = computed(() => {
    const scanned = new Set(this.bulkSelectedIds());
    return itemsOfBatches(this.inventory.productRows()).filter(({ id }) => scanned.has(id));
  });
  private readonly lines = computed(() =>
    this.unprintedRows()
      .map((batch) => bulkMoveLine(batch, this.bulkQuantity(batch)))
      .filter(({ quantity }) => quantity > 0),
  );
  readonly bulkTotal = computed(() =>
    this.method() === 'PRINTED' ? this.bulkSelectedIds().length : sum(this.lines(), ({ quantity }) => quantity),
  );
  readonly needsNote = computed(() => this.status() === 'OTHER');
  readonly canReview = computed(() => this.bulkTotal() > 0 && (!this.needsNote() || this.note().trim() !== ''));

  openBulk(): void {
    if (!this.inventory.selected() || !this.rights.canAdjust()) {
      return;
    }
    this.step.set('CHOOSE');
    this.status.set('DAMAGED');
    this.reason.set('Damage');
    this.note.set('');
    this.bulkSelectedIds.set([]);
    this.bulkValues.set({});
    this.inventory.clearError();
    this.open.set(true);
  }

  chooseMethod(method: SelectionMethod): void {
    this.method.set(method);
    this.step.set(method);
    this.scanError.set('');
  }

  /** Answers whether the scan added an item. */
  readonly addBulkScan = (text: string): boolean => {
    const barcode = text.trim();
    const batch = this.inventory.selected();
    this.scanError.set('');
    if (!barcode || !batch) {
      return false;
    }
    const outcome = judgeBulkScan(barcode, this.inventory.rows(), batch, this.bulkSelectedIds());
    if ('refusal' in outcome) {
      this.scanError.set(outcome.refusal);
      return false;
    }
    this.bulkSelectedIds.update((ids) => [...ids, outcome.itemId]);
    return true;
  };

  removeScanned(itemId: string): void {
    this.bulkSelectedIds.update((ids) => ids.filter((id) => id !== itemId));
  }

  bulkQuantity(batch: StockBatch): number {
    const typed = this.bulkValues()[batchKey(batch)] ?? 0;
    return Math.max(0, Math.min(typed, batch.unprintedBulkMoveProductItemIds.length));
  }

  setBulkValue(batch: StockBatch, typed: string): void {
    const quantity = Math.trunc(Number(typed)) || 0;
    this.bulkValues.update((quantities) => ({ ...quantities, [batchKey(batch)]: quantity }));
  }

  review(): void {
    if (this.canReview()) {
      this.step.set('CONFIRM');
    }
  }

  back(): void {
    this.step.update((step) => (step === 'CONFIRM' ? this.method() : 'CHOOSE'));
  }

  async saveBulk(): Promise<void> {
    const batch = this.inventory.selected();
    const total = this.bulkTotal();
    if (!batch || total < 1) {
      return;
    }
    const request = this.requestFor(batch.productId);
    await this.inventory.attempt(this.saving, 'Unable to complete Bulk Move.', async () => {
      try {
        await this.client.createBulkAdjustment(request);
      } finally {
        this.step.set(request.selectionMethod);
      }
      this.open.set(false);
      await this.inventory.finish(
        `${countOf(total, 'physical item')} moved to ${request.targetStatus}.`,
        batch.productId,
      );
    });
  }

  private requestFor(productId: string): BulkAdjustmentInput {
    return {
      selectionMethod: this.method(),
      productId,
      targetStatus: this.status(),
      reason: this.reason(),
      notes: this.note(),
      ...(this.method() === 'PRINTED' ? { productItemIds: [...this.bulkSelectedIds()] } : { lines: this.lines() }),
    };
  }
}
