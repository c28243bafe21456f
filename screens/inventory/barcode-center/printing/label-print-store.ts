import { computed, inject, Injectable, linkedSignal, signal } from '@angular/core';
import { MAX_COPIES_OVERRIDE } from '#common/labels/copy-limits';
import { clamp } from '#common/plain-values';
import { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';
import { InventoryRights } from '../../inventory-rights';
import { BarcodeCenterStore } from '../barcode-center-store';
import { type PendingItem, remainingCopies } from '../pending/pending-item';
import { PendingLabelsStore } from '../pending/pending-labels-store';
import { ExecutionStore } from './execution-store';

export const MOST_LABELS_PER_PRINT = 100;

/** Starts the print of the selected pending labels. */
@Injectable()
export class LabelPrintStore {
  private readonly client = inject(BarcodeCenterClient);
  private readonly center = inject(BarcodeCenterStore);
  private readonly pending = inject(PendingLabelsStore);
  private readonly execution = inject(ExecutionStore);
  private readonly rights = inject(InventoryRights);

  /** Empty for the default template. */
  readonly sessionTemplateId = signal('');
  readonly printConfirmOpen = signal(false);
  /** Why "Print All Pending" does not print some of them. */
  readonly leftOut = signal('');
  readonly working = this.center.working.active;

  readonly ready = computed(
    () => this.rights.canPrint() && !this.center.loading() && !this.center.loadError() && !this.working(),
  );
  readonly selectedCount = computed(() => this.pending.selectedJobs().length);
  readonly canApplyCopyOverride = computed(
    () => this.selectedCount() > 0 && this.pending.selectedJobs().every(({ job }) => job.printed_copies === 0),
  );
  /** What was typed for the present selection, and forgotten with it. */
  readonly typedCopies = linkedSignal<boolean, number | undefined>({
    source: this.canApplyCopyOverride,
    computation: (applies, previous) => (applies ? previous?.value : undefined),
  });
  /** Of a shared barcode, one job prints the labels of all pieces. */
  readonly pendingCopies = computed(() => {
    const [copies = 1, ...others] = new Set(this.pending.selectedJobs().map(({ job }) => job.remaining_copies));
    return this.typedCopies() ?? (others.length > 0 ? 1 : copies);
  });
  readonly confirmationTotalLabels = computed(() => {
    const copies = this.typedCopies();
    return copies === undefined ? this.pending.selectedRemaining() : copies * this.selectedCount();
  });

  readonly sessionTemplates = computed(() => this.center.templates().filter((template) => template.is_active));
  private readonly effectiveSessionTemplate = computed(
    () =>
      this.center.templates().find(({ id }) => id === this.sessionTemplateId()) ??
      this.sessionTemplates().find(({ is_default }) => is_default),
  );
  readonly sessionPrinterName = computed(() => {
    const template = this.effectiveSessionTemplate();
    const printer = template && this.center.defaultPrinters().get(template.label_profile);
    return printer?.printer_name ?? 'Not configured';
  });

  setCopies(typed: string): void {
    this.typedCopies.set(clamp(Number(typed) || 1, 1, MAX_COPIES_OVERRIDE));
  }

  async printAll(): Promise<void> {
    const isPrinting = ({ job }: PendingItem) => job.status === 'PRINTING';
    if (this.ready() && this.pending.pendingLabels().some(isPrinting)) {
      // A computer may have finished or given up its print since they were read.
      await this.center.refresh();
    }
    if (this.ready()) {
      const { selectedIds } = this.pending.tree;
      const chosenBefore = selectedIds();
      const printable = this.pending.pendingLabels().filter((label) => !isPrinting(label));
      const printing = remainingCopies(this.pending.pendingLabels().filter(isPrinting));
      if (chosenBefore.size > 0 && chosenBefore.size < printable.length) {
        // What was typed for a roll of cloth would settle the labels of all other goods.
        this.typedCopies.set(undefined);
      }
      selectedIds.set(new Set(printable.map(({ id }) => id)));
      if (!this.withinLimit()) {
        selectedIds.set(chosenBefore);
      } else if (printable.length === 0) {
        this.center.feedback.warn(leftOutText(printing));
      } else {
        await this.openPrint(printing);
      }
    }
  }

  async openPrint(leftOut = 0): Promise<void> {
    if (!this.ready() || this.selectedCount() === 0 || !this.withinLimit()) {
      return;
    }
    this.leftOut.set(leftOut > 0 ? leftOutText(leftOut) : '');
    if (this.selectedCount() > 1 || this.pendingCopies() > 1 || leftOut > 0) {
      this.printConfirmOpen.set(true);
    } else {
      await this.startPrint();
    }
  }

  async confirmPrint(): Promise<void> {
    this.printConfirmOpen.set(false);
    // The shortcuts work behind the open dialog, so the selection may have changed since it was checked.
    if (this.ready() && this.selectedCount() > 0 && this.withinLimit()) {
      await this.startPrint();
    }
  }

  /** Nobody can tell the labels of one barcode apart to choose a part of them, so they may be of any number. */
  private withinLimit(): boolean {
    const total = this.confirmationTotalLabels();
    const areAlike = new Set(this.pending.selectedJobs().map(({ job }) => job.barcode)).size === 1;
    if (total <= MOST_LABELS_PER_PRINT || (areAlike && (this.typedCopies() ?? 1) === 1)) {
      return true;
    }
    this.center.feedback.refuse(
      `This selection would print ${total} labels. Reduce the selected items or copies to 100 labels or fewer.`,
    );
    return false;
  }

  private async startPrint(): Promise<void> {
    const ids = this.pending.selectedJobs().map(({ id }) => id);
    const templateId = this.sessionTemplateId() || undefined;
    await this.center.working.run(() =>
      this.center.attempt('RAW label printing failed.', async () => {
        const started = await this.client.printJobs(ids, undefined, templateId, this.typedCopies());
        this.typedCopies.set(undefined);
        this.pending.tree.clearSelection();
        this.center.feedback.succeed(`Batch printing started for ${started.requested_labels} labels.`);
        this.execution.watchExecution(started);
      }),
    );
  }
}

function leftOutText(labels: number): string {
  const are = labels === 1 ? '1 label is' : `${labels} labels are`;
  return (
    `${are} left out: still printing, or printed at a counter that has yet to report it. ` +
    'If that counter is gone for good, select only these an hour later and use Print Selected.'
  );
}
