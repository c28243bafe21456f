/*
 * Shows the progress of one print run, given as an input, and derives colour, title, figures and
 * failure text from that row. Each new row passed in recomputes them. The page's store supplies
 * the printer's name, and ExecutionStore is there for the template's use.
 */
import { Component, computed, inject, input } from '@angular/core';
import { isStopped, type PrintExecutionRow } from '#common/labels/execution-records';
import type { Tone } from '#screens/shared/ui/tone';
import { UI_KIT } from '#screens/shared/ui-kit';
import { BarcodeCenterStore } from '../barcode-center-store';
import { executionFailure, ExecutionStore } from './execution-store';

/**
 * The Record type demands an entry for each status, so adding a status fails to compile until it
 * has a tone.
 */
const TONES: Record<PrintExecutionRow['status'], Tone> = {
  RUNNING: 'info',
  PAUSE_REQUESTED: 'info',
  CANCEL_REQUESTED: 'info',
  PAUSED: 'warning',
  RECOVERY_REQUIRED: 'warning',
  FAILED: 'danger',
  CANCELLED: 'neutral',
  COMPLETED: 'success',
};

@Component({
  selector: 'app-execution-panel',
  imports: [UI_KIT],
  templateUrl: './execution-panel.html',
  styles: `
    :host {
      padding: var(--om-space-3) var(--om-space-4);
      border-bottom: 1px solid var(--om-tone-border);
      background: var(--om-tone-soft);
    }
    h2 {
      color: var(--om-tone);
    }
    dt {
      color: var(--om-text-muted);
    }
    dd {
      font-weight: 500;
    }
  `,
  host: {
    class: 'om-stack om-gap-2',
    role: 'region',
    'aria-label': 'Print progress',
    '[attr.data-tone]': 'tone()',
  },
})
export class ExecutionPanel {
  readonly execution = input.required<PrintExecutionRow>();

  private readonly center = inject(BarcodeCenterStore);
  protected readonly store = inject(ExecutionStore);

  protected readonly tone = computed(() => TONES[this.execution().status]);
  protected readonly title = computed(() => {
    const { status } = this.execution();
    // Replaces the first underscore, which is enough for 'PAUSE_REQUESTED'; the interrupted status
    // has its own wording.
    return status === 'RECOVERY_REQUIRED' ? 'Printing interrupted' : status.replace('_', ' ');
  });
  protected readonly canResume = computed(() => isStopped(this.execution()));
  /**
   * The failure text appears just for a stopped run and is empty while printing goes on.
   */
  protected readonly failure = computed(() => (this.canResume() ? executionFailure(this.execution()) : ''));
  protected readonly figures = computed(() => {
    const { completed_batches, total_batches, current_printer_id: printerId } = this.execution();
    // A total of 0 batches shows as '…', and a run without a printer yet as 'Resolving…'.
    return [
      { label: 'Batch', value: `${completed_batches} / ${total_batches || '…'}` },
      { label: 'Current Printer', value: printerId ? this.center.printerName(printerId) : 'Resolving…' },
      { label: 'Estimated Remaining', value: estimatedRemaining(this.execution()) },
    ];
  });
}

function estimatedRemaining({ started_at, printed_labels, remaining_labels }: PrintExecutionRow): string {
  // Without a printed label there is no pace to reckon with, and the division below would be by
  // zero.
  if (printed_labels <= 0) {
    return 'Calculating…';
  }
  // Assumes the average pace so far: 20 labels in 40 seconds with 50 to go gives 100 seconds,
  // shown as '2 min'. The time runs from the start, so pauses count as well and lengthen the
  // estimate.
  const seconds = (((Date.now() - started_at) / printed_labels) * remaining_labels) / 1000;
  // Rounds up and shows at least '1 sec', even when nothing remains.
  return seconds < 60 ? `${Math.max(1, Math.ceil(seconds))} sec` : `${Math.ceil(seconds / 60)} min`;
}
