/*
 * Leads from the choice of a lost label's kind to one of two ends. A known barcode is handed to
 * the reprint store; for an unknown one this store has replacement labels created, prints them,
 * waits for the printer and keeps the resulting scan code. Both ends work on the batch selected in
 * the inventory store.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';
import { InventoryClient } from '#screens/shared/clients/inventory-client';
import { countOf } from '#screens/shared/format/numbers';
import { EmployeeSessionStore } from '#screens/shared/session/employee-session-store';
import { Busy } from '#screens/shared/state/busy';
import { batchKey } from '../batches/stock-batch';
import { InventoryStore } from '../inventory-store';
import { ReprintStore } from './reprint-store';
import { waitForExecution } from './wait-for-execution';

/** Replaces lost labels: by a reprint when the barcode is known, else by labels with the batch's shared code. */
@Injectable()
export class LostLabelStore {
  private readonly client = inject(InventoryClient);
  private readonly labels = inject(BarcodeCenterClient);
  private readonly employee = inject(EmployeeSessionStore);
  private readonly inventory = inject(InventoryStore);
  private readonly reprint = inject(ReprintStore);
  /** It names its batch, because another one may be open by the time the printer has finished. */
  private readonly result = signal<{ key: string; scanCode: string } | null>(null);

  readonly open = this.inventory.dialogFlag();
  readonly mode = signal<'CHOOSE' | 'KNOWN' | 'UNKNOWN'>('CHOOSE');
  /** Null while the field is empty. */
  readonly copies = signal<number | null>(1);
  readonly printing = new Busy();

  readonly canReprint = this.reprint.canReprint;
  /**
   * The upper limit for copies: one for each printed item listed on the batch, and 0 when no batch
   * is open.
   */
  readonly eligibleCount = computed(() => this.inventory.selected()?.printedBulkMoveProductItemIds.length ?? 0);
  readonly canPrint = computed(() => {
    // An empty field counts as 0 and so fails the lower bound. With three eligible items, 1 to 3
    // pass and 4 does not.
    const copies = this.copies() ?? 0;
    return copies >= 1 && copies <= this.eligibleCount();
  });
  /**
   * Empty unless the stored result belongs to the batch now open. The result outlives a closed
   * drawer, so it shows again when that batch is reselected, until openLostLabel clears it.
   */
  readonly lostLabelResult = computed(() => {
    const batch = this.inventory.selected();
    const result = this.result();
    return batch && result?.key === batchKey(batch) ? result.scanCode : '';
  });

  openLostLabel(): void {
    if (this.inventory.selected()) {
      this.mode.set('CHOOSE');
      this.copies.set(1);
      this.result.set(null);
      this.inventory.clearError();
      this.open.set(true);
    }
  }

  continueToReprint(): void {
    // This dialog closes first so that the two never overlap. openReprint does nothing when no
    // item can be reprinted.
    this.open.set(false);
    this.reprint.openReprint();
  }

  async printSharedReplacement(): Promise<void> {
    const batch = this.inventory.selected();
    const copies = this.copies() ?? 0;
    // canPrint checks only the range, so a fraction such as 1.5 is stopped by the integer test.
    if (!batch || !this.canPrint() || !Number.isInteger(copies)) {
      return;
    }
    const employeeId = this.employee.session()?.employeeId;
    await this.inventory.attempt(this.printing, 'Lost Label replacement failed.', async () => {
      const { jobIds, scanCode } = await this.client.replaceLostLabels({
        productId: batch.productId,
        productSkuId: batch.productSkuId,
        sourceType: batch.sourceType,
        sourceId: batch.sourceId,
        purchasePrice: batch.purchaseCost,
        sellingPrice: batch.sellingPrice,
        copies,
        requestedBy: employeeId,
      });
      // The jobs must exist before they can be printed, and the wait comes before any success is
      // announced. If a step rejects, attempt reports it and the result stays null.
      const execution = await this.labels.printJobs(jobIds, employeeId);
      await waitForExecution(this.labels, execution.id);
      this.result.set({ key: batchKey(batch), scanCode });
      await this.inventory.finish(
        `${countOf(copies, 'shared replacement label')} printed. Inventory quantity was not changed.`,
        batch.productId,
      );
    });
  }
}
