import { computed, inject, Injectable, signal } from '@angular/core';
import { scannedBarcode } from '#common/barcodes/scanned-barcode';
import type {
  Stocktake,
  StocktakeItem,
  StocktakeResolution,
  StocktakeScope,
  StocktakeSession,
} from '#common/inventory/stocktake';
import { STOCKTAKE_HAS_ENDED } from '#common/known-failures';
import { compareText } from '#common/plain-values';
import { InventoryClient } from '#screens/shared/clients/inventory-client';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { countOf } from '#screens/shared/format/numbers';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { LEAVE_OR_STAY } from '#screens/shared/state/unsaved-work';
import { InventoryRights } from '../inventory-rights';
import { InventoryStore } from '../inventory-store';
import { StocktakeTally } from './stocktake-tally';

/** A count of the shop or of one product, from its scope to the settling of its differences. */
@Injectable()
export class StocktakeStore {
  private readonly client = inject(InventoryClient);
  private readonly inventory = inject(InventoryStore);
  private readonly boxes = inject(MessageBoxes);
  private readonly rights = inject(InventoryRights);
  /** Only the choices made in this count; every other item keeps its state. */
  private readonly stocktakeResolutions = signal<Readonly<Record<string, StocktakeResolution>>>({});
  /** A scanner does not wait for answers, so scans queue up and are sent one after another. */
  private lastScan = Promise.resolve(true);

  readonly open = signal(false);
  readonly step = signal<'SCOPE' | 'SCAN' | 'REVIEW' | 'CONFIRM'>('SCOPE');
  readonly scope = signal<StocktakeScope>('ENTIRE_STORE');
  readonly productId = signal<string | null>(null);
  readonly stocktake = signal<StocktakeSession | null>(null);
  readonly tally = signal(new StocktakeTally());
  readonly feedback = new Feedback();
  readonly saving = new Busy();

  readonly stocktakeProducts = computed(() => {
    const names = new Map(this.inventory.rows().map((batch) => [batch.productId, batch.productName]));
    return [...names]
      .map(([value, label]) => ({ value, label }))
      .sort((left, right) => compareText(left.label, right.label));
  });
  readonly canStart = computed(() => this.scope() !== 'PRODUCT' || this.productId() !== null);
  readonly differences = computed(() => [...this.tally().missing(), ...this.tally().unexpected()]);
  readonly isCounting = computed(() => this.stocktake()?.status === 'IN_PROGRESS');
  readonly statusChanges = computed(() => this.differences().filter((item) => this.changesStatus(item)).length);

  openStocktake(productId: string | null = null): void {
    if (!this.rights.canAdjust()) {
      return;
    }
    this.scope.set(productId ? 'PRODUCT' : 'ENTIRE_STORE');
    this.productId.set(productId);
    this.stocktake.set(null);
    this.stocktakeResolutions.set({});
    this.feedback.clear();
    this.step.set('SCOPE');
    this.open.set(true);
  }

  async startStocktake(): Promise<void> {
    if (!this.canStart()) {
      return;
    }
    await this.saving.run(() =>
      this.feedback.attempt('Unable to start Stocktake.', async () => {
        const { items, ...session } = await this.client.startStocktake(this.scope(), this.productId() ?? undefined);
        this.stocktake.set(session);
        this.tally.set(new StocktakeTally(items));
        this.step.set('SCAN');
      }),
    );
  }

  /** Answers whether the scan was counted. */
  readonly scanStocktake = async (text: string): Promise<boolean> => {
    const id = this.stocktake()?.id;
    const barcode = text.trim();
    if (!id || !barcode) {
      return false;
    }
    const wasCounted = await this.updateTally('Unable to scan barcode.', (known) =>
      this.client.scanStocktake(id, barcode, known),
    );
    if (!wasCounted) {
      const batch = this.inventory.rows().find((row) => scannedBarcode(barcode, row.sharedBarcodes));
      this.tally().addRefusal({ barcode, refusal: this.feedback.error(), productSkuId: batch?.productSkuId });
    }
    return wasCounted;
  };

  /** A scan may have been counted although its answer was lost, so the core is asked for what is not known here. */
  async reviewStocktake(): Promise<void> {
    const id = this.stocktake()?.id;
    if (!id) {
      return;
    }
    await this.saving.run(async () => {
      if (await this.updateTally('Unable to review Stocktake.', (known) => this.client.getStocktake(id, known))) {
        this.step.set('REVIEW');
      }
    });
  }

  resolutionOf(item: StocktakeItem): StocktakeResolution {
    return this.stocktakeResolutions()[item.productItemId] ?? (item.expected ? 'KEEP_AVAILABLE' : 'KEEP_STATUS');
  }

  resolve(item: StocktakeItem, resolution: StocktakeResolution): void {
    this.stocktakeResolutions.update((choices) => ({ ...choices, [item.productItemId]: resolution }));
  }

  async completeStocktake(): Promise<void> {
    const id = this.stocktake()?.id;
    if (!id) {
      return;
    }
    const resolutions = this.differences().map((item) => ({
      productItemId: item.productItemId,
      resolution: this.resolutionOf(item),
    }));
    await this.saving.run(async () => {
      const completed = await this.feedback.attempt('Unable to complete Stocktake.', async () => {
        const { stocktakeCode } = await this.client.completeStocktake({ id, resolutions });
        this.close();
        await this.inventory.finish(`${stocktakeCode} completed successfully.`);
      });
      if (!completed) {
        this.step.set('REVIEW');
      }
    });
  }

  async cancelStocktake(): Promise<void> {
    const stocktake = this.stocktake();
    if (!stocktake || !this.isCounting()) {
      this.close();
      return;
    }
    await this.saving.run(async () => {
      await this.lastScan;
      if (!(await this.mayDiscardScans())) {
        return;
      }
      const cancelled = await this.feedback.attempt('Unable to cancel Stocktake.', () =>
        this.client.cancelStocktake(stocktake.id),
      );
      // The dialog has no other exit. A count that was ended elsewhere can never be cancelled.
      if (cancelled || this.feedback.error() === STOCKTAKE_HAS_ENDED || (await this.mayLeaveOpen())) {
        this.close();
      }
    });
  }

  /** Leaving the page ends the count as its own button does. */
  async confirmLeave(): Promise<boolean> {
    if (this.isCounting()) {
      await this.cancelStocktake();
    }
    return !this.isCounting();
  }

  private changesStatus(item: StocktakeItem): boolean {
    const resolution = this.resolutionOf(item);
    return item.expected
      ? resolution !== 'KEEP_AVAILABLE'
      : resolution === 'RESTORE_AVAILABLE' && item.originalStatus !== 'AVAILABLE';
  }

  private mayLeaveOpen(): Promise<boolean> {
    const question = `${this.feedback.error()} Leave the count all the same? No stock changes.`;
    return this.boxes.confirm(question, LEAVE_OR_STAY);
  }

  private async mayDiscardScans(): Promise<boolean> {
    const { matchedCount = 0, unexpectedCount = 0 } = this.stocktake() ?? {};
    const scans = matchedCount + unexpectedCount;
    const question = `Cancel this Stocktake? Its ${countOf(scans, 'scan')} will be lost, and no stock changes.`;
    const box = { acceptLabel: 'Discard Count', rejectLabel: 'Keep Counting', danger: true };
    return scans === 0 || this.boxes.confirm(question, box);
  }

  private close(): void {
    this.open.set(false);
    this.stocktake.set(null);
    this.tally.set(new StocktakeTally());
  }

  private updateTally(fallback: string, request: (scansKnown: number) => Promise<Stocktake>): Promise<boolean> {
    this.feedback.clear();
    this.lastScan = this.lastScan.then(async () => {
      try {
        const { items, ...session } = await request(this.tally().scanned().length);
        this.stocktake.set(session);
        this.tally().addScans(items);
        return true;
      } catch (failure) {
        this.feedback.fail(failure, fallback);
        return false;
      }
    });
    return this.lastScan;
  }
}
