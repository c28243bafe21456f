/*
 * Takes printed labels through the duplicate dialog, from choosing the rows to starting the print.
 * Opening fills the active rows, and these alone decide whether the dialog is open. Submitting
 * creates a reprint job per row, starts them as one print, then closes the dialog and hands the
 * started run to the execution store. Busy state and failures are shared with the rest of the page
 * through its store.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import type { PrintedLabelRow } from '#common/labels/job-records';
import { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';
import { EmployeeSessionStore } from '#screens/shared/session/employee-session-store';
import { InventoryRights } from '../../inventory-rights';
import { BarcodeCenterStore } from '../barcode-center-store';
import { ExecutionStore } from '../printing/execution-store';
import { MOST_LABELS_PER_PRINT } from '../printing/label-print-store';
import { PrintedLabelsStore } from './printed-labels-store';

/** Prints duplicates of printed labels, with a reason for the history. */
@Injectable()
export class DuplicateStore {
  private readonly client = inject(BarcodeCenterClient);
  private readonly center = inject(BarcodeCenterStore);
  private readonly printed = inject(PrintedLabelsStore);
  private readonly execution = inject(ExecutionStore);
  private readonly employee = inject(EmployeeSessionStore);
  private readonly rights = inject(InventoryRights);

  /** While a search is under way, the labels on show are those of the one before it. */
  readonly allowed = computed(() => this.rights.canPrint() && !this.printed.searching());
  readonly activeReprintRows = signal<readonly PrintedLabelRow[]>([]);
  readonly reason = signal('');
  readonly copies = signal(1);
  readonly working = this.center.working.active;
  readonly error = this.center.feedback.error;

  readonly open = computed(() => this.activeReprintRows().length > 0);
  /**
   * Every row gets the same number of copies, so 12 rows at 3 copies make 36 labels, and that
   * total is held against the limit for one print.
   */
  readonly reprintLabelTotal = computed(() => this.activeReprintRows().length * this.copies());
  readonly exceedsLimit = computed(() => this.reprintLabelTotal() > MOST_LABELS_PER_PRINT);
  readonly canPrint = computed(() => this.open() && this.reason().trim() !== '' && !this.exceedsLimit());

  openDuplicate(row: PrintedLabelRow): void {
    // A duplicate is made from an earlier print job, so a row without one cannot be reprinted.
    if (row.original_print_job_id) {
      this.openFor([row]);
    } else {
      this.center.feedback.warn('This barcode has no previous print record to duplicate.');
    }
  }

  openSelectedDuplicates(): void {
    this.openFor(this.printed.selectedPrintedRows());
  }

  close(): void {
    this.activeReprintRows.set([]);
  }

  async submitReprint(): Promise<void> {
    // Checked again here, so a submit that does not come from an enabled button still needs a
    // reason and a total within the limit.
    if (this.canPrint()) {
      await this.center.working.run(() => this.center.attempt('Duplicate label printing failed.', () => this.print()));
    }
  }

  private openFor(rows: readonly PrintedLabelRow[]): void {
    if (!this.allowed()) {
      return;
    }
    // The dialog shows the page's failure, and an earlier one is not about these labels.
    if (this.error()) {
      this.center.feedback.clear();
    }
    // Each opening starts afresh, so the reason given for one set of labels is not recorded for
    // the next.
    this.reason.set('');
    this.copies.set(1);
    this.activeReprintRows.set(rows);
  }

  private async print(): Promise<void> {
    const employeeId = this.employee.session()?.employeeId;
    // Reason and copies are read once before the first request, so later edits in the dialog
    // cannot make the jobs of one batch differ.
    const reason = this.reason().trim();
    const copies = this.copies();
    const jobIds: string[] = [];
    for (const row of this.activeReprintRows().filter(({ original_print_job_id }) => original_print_job_id)) {
      const { original_print_job_id: jobId, product_item_id: unitId } = row;
      // One request after another, which keeps the job ids in the order of the rows. A failure
      // leaves the method before printing starts and before the dialog closes, so the rows and the
      // reason stay in place.
      const job = await this.client.reprint(jobId, reason, employeeId, copies, undefined, unitId);
      jobIds.push(job.id);
    }
    const started = await this.client.printJobs(jobIds, employeeId);
    this.close();
    this.printed.tree.clearSelection();
    // Shown before the reload. A short run can end during it, and this message must not replace its result.
    this.center.feedback.succeed('Duplicate label batch started.');
    const reloaded = this.center.refresh(false);
    this.execution.watchExecution(started);
    // Awaited last, so that watching the run does not wait for the reload, yet the caller's
    // promise still covers it.
    await reloaded;
  }
}
