/*
 * Offers the items of the selected batch whose labels can be duplicated, and prints copies for the
 * chosen one. Printing first looks up the job of the item's initial label, then creates a reprint
 * job from it, prints that job and waits for it. A failure at any step goes to the shared feedback
 * and leaves the dialog open.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { MAX_JOB_COPIES } from '#common/labels/copy-limits';
import { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';
import { countOf } from '#screens/shared/format/numbers';
import { EmployeeSessionStore } from '#screens/shared/session/employee-session-store';
import { Busy } from '#screens/shared/state/busy';
import { barcodeOf, itemsOfBatches, scannedItem } from '#screens/shared/stock/batch-items';
import { InventoryStore } from '../inventory-store';
import { waitForExecution } from './wait-for-execution';

/** Prints duplicates of the label of one item whose first label was printed. */
@Injectable()
export class ReprintStore {
  private readonly client = inject(BarcodeCenterClient);
  private readonly employee = inject(EmployeeSessionStore);
  private readonly inventory = inject(InventoryStore);

  readonly maxReprint = MAX_JOB_COPIES;
  readonly reprintReasons = ['DAMAGED_LABEL', 'LOST_LABEL', 'UNREADABLE_BARCODE', 'CUSTOMER_REQUEST', 'OTHER'];
  readonly open = this.inventory.dialogFlag();
  readonly selectedReprintItemId = signal('');
  /** Null while the field is empty. */
  readonly copies = signal<number | null>(1);
  readonly reason = signal('');
  readonly note = signal('');
  readonly printing = new Busy();

  readonly reprintItems = computed(() => {
    const batch = this.inventory.selected();
    const exactBarcode = this.inventory.exactBarcode();
    // Without a selected batch the set is built from undefined and is empty, so no item qualifies.
    const eligible = new Set(batch?.reprintEligibleProductItemIds);
    // An item needs an eligible id and a barcode. If the batch was opened by an exact barcode,
    // only items carrying that one remain.
    const items = itemsOfBatches(batch ? [batch] : []).filter(
      ({ id, barcode }) => eligible.has(id) && barcode !== '' && (!exactBarcode || barcode === exactBarcode),
    );
    // Items are grouped by barcodeOf, and scannedItem names at most one per group; the empty array
    // makes flatMap drop a group without one. Three items in two groups thus give two entries at
    // most.
    return [...Map.groupBy(items, barcodeOf).values()].flatMap((carriers) => scannedItem(carriers) ?? []);
  });
  readonly canReprint = computed(() => this.reprintItems().length > 0);
  /**
   * Undefined once the chosen id has left the list, for instance after a reload, and canPrint then
   * turns false.
   */
  readonly selectedReprintItem = computed(() =>
    this.reprintItems().find(({ id }) => id === this.selectedReprintItemId()),
  );
  readonly canPrint = computed(() => {
    const copies = this.copies() ?? 0;
    return this.selectedReprintItem() !== undefined && this.reason() !== '' && copies >= 1 && copies <= this.maxReprint;
  });

  openReprint(): void {
    // The first item is preselected; with an empty list the dialog does not open.
    const [first] = this.reprintItems();
    if (first) {
      this.selectedReprintItemId.set(first.id);
      this.copies.set(1);
      this.reason.set('');
      this.note.set('');
      this.inventory.clearError();
      this.open.set(true);
    }
  }

  async submitReprint(): Promise<void> {
    const item = this.selectedReprintItem();
    const copies = this.copies() ?? 0;
    // The form is read once before the first await, so later edits do not alter the running
    // request or its message.
    const reason = this.reason();
    const note = this.note();
    if (!item || !this.canPrint() || !Number.isInteger(copies)) {
      return;
    }
    const employeeId = this.employee.session()?.employeeId;
    await this.inventory.attempt(this.printing, 'Duplicate label printing failed.', async () => {
      // Throws when there is no initial print, before a reprint job is created.
      const firstJobId = await this.firstLabelJobId(item.barcode);
      const job = await this.client.reprint(firstJobId, reason, employeeId, copies, note, item.id);
      const execution = await this.client.printJobs([job.id], employeeId);
      await waitForExecution(this.client, execution.id);
      this.open.set(false);
      await this.inventory.finish(`${countOf(copies, 'duplicate label')} printed successfully.`, item.batch.productId);
    });
  }

  private async firstLabelJobId(barcode: string): Promise<string> {
    const labels = await this.client.search(barcode);
    // Only an exact match counts, so another row in the search result is never used for this
    // barcode.
    const label = labels.find((row) => row.barcode === barcode);
    if (!label) {
      throw new Error(`Barcode ${barcode} is not assigned to the selected ProductItem.`);
    }
    const prints = await this.client.getHistoryByBarcode(label.id);
    // Skips failed prints and both marks of a reprint. Of a failed row, a successful one with
    // source REPRINT and a successful one with neither mark, the third is taken.
    const first = prints.find((print) => print.success === 1 && print.source !== 'REPRINT' && print.is_reprint !== 1);
    // Also covers a matching print that has no job id, since the reprint needs one to refer to.
    if (!first?.print_job_id) {
      throw new Error(`Initial label has not been printed yet for ${barcode}.`);
    }
    return first.print_job_id;
  }
}
