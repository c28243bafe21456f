import { computed, inject, Injectable, signal } from '@angular/core';
import { roundMoneyWithEpsilon } from '#common/money';
import { COUNTED_SHIFT_IS_CLOSED, DIFFERENCE_NEEDS_REASON } from '#common/sales/cash-session';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { failureText } from '#screens/shared/format/failure-text';
import { formatMoney } from '#screens/shared/format/numbers';
import { Busy } from '#screens/shared/state/busy';
import { CashSessionService } from '../../clients/cash-session-service';
import { OpenBills } from '../bills/open-bills';
import { NoteCount } from '../controls/note-count';
import { Counter } from '../frame/counter';
import { HostLink } from '../frame/host-link';
import { InputQueue } from '../frame/input-queue';
import { LeaveFlow } from './leave-flow';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';

type ShiftDialogKind = 'OPEN' | 'CLOSE';

const NOT_OPENED = 'Cash shift has not been opened. Please ask an authorized user to start the shift.';
const MAY_NOT_CLOSE = 'You do not have permission to close the cash shift.';
const NOTHING_COUNTED = 'No shift is open. Count the drawer, or confirm again to start with an empty one.';
const STARTED_ELSEWHERE = 'The shift is open. Have cash that is not in its opening cash entered as Cash In.';
const CLOSED_ELSEWHERE = 'The cash shift has been closed. Start a new one to go on.';
const REASON_FIELD = 'pos-shift-reason';

/** Counting the drawer at the start and at the end of the shop's cash shift. */
@Injectable()
export class ShiftFlow {
  private readonly shift = inject(CashSessionService);
  private readonly bills = inject(OpenBills);
  private readonly leaving = inject(LeaveFlow);
  private readonly counter = inject(Counter);
  private readonly hostLink = inject(HostLink);
  private readonly boxes = inject(MessageBoxes);
  private readonly queue = inject(InputQueue);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);
  private readonly saving = new Busy();
  private countedSessionId: string | null = null;
  /** The next Enter may still be meant for the bill that was begun before Start Shift came up. */
  private hasInterrupted = false;

  readonly shiftDialog = signal<ShiftDialogKind | null>(null);
  readonly drawer = new NoteCount('PAISE');
  readonly shiftDifferenceReason = signal('');
  readonly cashBusy = this.saving.active;
  readonly shiftDifference = computed(() =>
    roundMoneyWithEpsilon(this.drawer.total() - this.shift.status().expectedCash),
  );
  readonly shiftHasDifference = computed(() => this.shiftDifference() !== 0);
  /** A bare number is the next note's count, typed by someone who pressed Enter after the one before. */
  readonly needsReason = computed(() => this.shiftHasDifference() && !/[^\d.\s]/.test(this.shiftDifferenceReason()));

  /** On entering the till. What has been typed by then was meant for a bill, and so may be the next Enter. */
  async refreshCashSession(): Promise<void> {
    if (await this.isShiftMissing()) {
      this.prepareShiftDialog('OPEN');
      this.hasInterrupted = this.queue.isHolding;
    }
  }

  /**
   * Another counter may have closed the shift since. What was begun makes way for someone who may start one, and the
   * cash that is typed for it must not be counted as opening cash.
   */
  async recheckShift(makeWay?: () => void): Promise<void> {
    if (!(await this.isShiftMissing())) {
      return;
    }
    if (this.counter.canAction('POS_SHIFT_OPEN')) {
      makeWay?.();
      const box = this.boxes.alert(CLOSED_ELSEWHERE, { ignoresTyping: true });
      void box.then(() => this.prepareShiftDialog('OPEN'));
    } else {
      this.prepareShiftDialog('OPEN');
    }
  }

  prepareShiftDialog(kind: ShiftDialogKind): void {
    if (!this.counter.canAction(kind === 'OPEN' ? 'POS_SHIFT_OPEN' : 'POS_SHIFT_CLOSE')) {
      this.messages.warn(kind === 'OPEN' ? NOT_OPENED : MAY_NOT_CLOSE, { persistent: true });
      return;
    }
    this.countedSessionId = this.shift.status().sessionId;
    this.hasInterrupted = false;
    this.drawer.clear();
    this.shiftDifferenceReason.set('');
    this.shiftDialog.set(kind);
    this.focus.moveTo('pos-shift-notes');
  }

  /** Start Shift has no way back to the till, and without the Main / Host none forward either. */
  cancelShiftDialog(): void {
    if (this.shiftDialog() === 'OPEN' && this.hostLink.isDown()) {
      this.leaving.exitPos();
    } else if (this.shiftDialog() === 'OPEN') {
      this.messages.warn('Opening cash is required before cash operations.');
      this.focus.moveTo('pos-shift-notes');
    } else {
      this.closeDialog();
    }
  }

  async confirmShift(): Promise<void> {
    const kind = this.shiftDialog();
    if (kind) {
      await this.queue.lineUp(
        async () => void (await this.saving.run(() => (kind === 'OPEN' ? this.start() : this.end()))),
      );
    }
  }

  /** "Close Shift" of the leave dialog. */
  async closeShift(): Promise<void> {
    if (!this.counter.canAction('POS_SHIFT_CLOSE')) {
      this.messages.warn(MAY_NOT_CLOSE, { persistent: true });
      return;
    }
    this.leaving.continuePos();
    // The cashier counter cannot show the drafts that another user left on this computer.
    if (!this.counter.isCashierCounter() && this.bills.unfinishedBillCount() > 0) {
      this.messages.warn('Complete or clear all open/held bills before closing the shift.', { persistent: true });
      return;
    }
    await this.queue.openAfter(async () => {
      const status = this.counter.cashSessionRequired()
        ? await this.read('Unable to refresh the cash session.')
        : 'CLOSED';
      if (status === 'OPEN') {
        this.prepareShiftDialog('CLOSE');
      } else if (status === 'CLOSED') {
        this.leaving.exitPos();
      } else {
        // The notes that have been counted meanwhile are no scans.
        this.queue.dropHeld();
      }
      return status === 'OPEN';
    });
  }

  private async start(): Promise<void> {
    if (this.hasInterrupted && this.drawer.total() === 0) {
      this.hasInterrupted = false;
      this.messages.warn(NOTHING_COUNTED, { persistent: true });
      return;
    }
    try {
      if (!this.counter.canAction('POS_SHIFT_OPEN')) {
        throw new Error('You do not have permission to start the cash shift.');
      }
      const { openingCash } = await this.shift.open(this.drawer.toCashCount(), this.counter.currentUserName());
      this.closeDialog();
      this.messages.inform(`Cash session opened with ${formatMoney(openingCash)}.`);
    } catch (failure) {
      if (!(await this.giveWay())) {
        this.messages.fail(failure, 'Unable to start the shift.');
      }
    }
  }

  private async end(): Promise<void> {
    try {
      if (!this.counter.canAction('POS_SHIFT_CLOSE')) {
        throw new Error(MAY_NOT_CLOSE);
      }
      const { sessionId } = await this.shift.refresh();
      if (sessionId !== this.countedSessionId) {
        this.closeDialog();
        throw new Error(COUNTED_SHIFT_IS_CLOSED);
      }
      const difference = this.shiftDifference();
      if (this.needsReason()) {
        const warning = `Cash difference is ${formatMoney(difference)}. Enter a Difference Reason before closing the shift.`;
        this.messages.warn(warning, { persistent: true });
        this.focus.moveTo(REASON_FIELD);
        return;
      }
      await this.shift.close({
        sessionId,
        denominations: this.drawer.toCashCount(),
        varianceReason: this.shiftDifferenceReason().trim() || null,
        userId: this.counter.currentUserName(),
      });
      this.shiftDialog.set(null);
      // The message line leaves with the page; a box stays until it has been read.
      void this.boxes.alert(`Shift closed. ${tallyText(difference)}`);
      this.leaving.exitPos();
    } catch (failure) {
      const refusal = failureText(failure, 'Unable to close the shift.');
      this.messages.error(refusal);
      if (refusal === DIFFERENCE_NEEDS_REASON) {
        this.shift.refreshQuietly();
        this.focus.moveTo(REASON_FIELD);
      }
    }
  }

  /** Another counter may have been first. Then no retry could ever get the user out of this dialog. */
  private async giveWay(): Promise<boolean> {
    const state = await this.shift.refresh().catch(() => undefined);
    const isStarted = state?.status === 'OPEN' && this.shiftDialog() === 'OPEN';
    if (isStarted) {
      this.closeDialog();
      this.messages.warn(STARTED_ELSEWHERE, { persistent: true });
    }
    return isStarted;
  }

  private async isShiftMissing(): Promise<boolean> {
    return this.counter.cashSessionRequired() && (await this.read('Unable to load cash session.')) === 'CLOSED';
  }

  /** Undefined when the shift could not be read. */
  private async read(fallback: string): Promise<'OPEN' | 'CLOSED' | undefined> {
    try {
      return (await this.shift.refresh()).status;
    } catch (failure) {
      this.messages.failToRead(failure, fallback);
      return undefined;
    }
  }

  private closeDialog(): void {
    this.shiftDialog.set(null);
    this.focus.focusScan();
  }
}

function tallyText(difference: number): string {
  if (difference === 0) {
    return 'Cash tallied exactly.';
  }
  return `${difference > 0 ? 'Excess' : 'Short'} ${formatMoney(Math.abs(difference))}.`;
}
