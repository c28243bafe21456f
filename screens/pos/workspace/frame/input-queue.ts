import { inject, Injectable } from '@angular/core';
import { ModalStack } from '#screens/shared/dialogs/modal-stack';
import { ScanWarning } from '#screens/shared/scanner/scan-warning';

/**
 * The order of the till's input. A scan or a quantity edit needs an answer from the desktop core before it takes effect,
 * and the cashier's next key or scan is faster than that. So each waits here for everything that came before it.
 */
@Injectable()
export class InputQueue {
  private readonly modals = inject(ModalStack);
  private readonly warning = inject(ScanWarning);
  private lastStep: Promise<void> | null = null;
  private leavingBill: Promise<unknown> | null = null;

  /** A bill is being paid or sent. The scan field stays open meanwhile, even behind the payment dialog. */
  get isBillLeaving(): boolean {
    return this.leavingBill !== null;
  }

  async lineUp(step: () => void | Promise<void>): Promise<void> {
    // A command that waits for the earlier steps may send the bill, so `leavingBill` is read only after them.
    const done = Promise.allSettled([this.lastStep])
      .then(() => this.leavingBill)
      .then(step);
    this.lastStep = done;
    await done;
    if (this.lastStep === done) {
      this.lastStep = null;
    }
  }

  /** Runs a command at once when nothing is lined up, so that the next key already finds what it opens. */
  afterLinedUp(command: () => unknown): void {
    if (this.lastStep) {
      void this.lastStep.then(command);
    } else {
      command();
    }
  }

  /** What is scanned while a bill is on its way out belongs to the next bill. */
  async holdUntilLeft(leavingBill: Promise<unknown>): Promise<void> {
    this.leavingBill = leavingBill;
    await leavingBill.finally(() => (this.leavingBill = null));
  }

  /** A dialog may have opened, or stayed open, while a scan waited. Then the user is told that it was not taken. */
  turnsScanAway(): boolean {
    const isUnderDialog = this.modals.top !== undefined;
    if (isUnderDialog) {
      this.warning.show();
    }
    return isUnderDialog;
  }
}
