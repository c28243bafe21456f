import { DestroyRef, effect, ErrorHandler, inject, Injectable, Injector, signal } from '@angular/core';
import { ModalStack } from '#screens/shared/dialogs/modal-stack';
import { ScanWarning } from '#screens/shared/scanner/scan-warning';
import { EmployeeSessionStore } from '#screens/shared/session/employee-session-store';
import { Timer } from '#screens/shared/state/timer';

const UNNOTICED_MS = 1000;

/** A key, a click or a scan. */
interface HeldInput {
  /** Carries it out when its turn comes. It may wait for no more than microtasks. */
  act: () => unknown;
  /** Called in place of that when a dialog has come up. */
  turnAway: (() => void) | undefined;
}

/**
 * The order of the till's input. A step, such as the lookup of a scan, takes effect when the desktop core answers. What
 * the cashier does meanwhile is held, and is carried out once every earlier step has taken effect and is on the screen.
 */
@Injectable()
export class InputQueue {
  private readonly modals = inject(ModalStack);
  private readonly warning = inject(ScanWarning);
  private readonly session = inject(EmployeeSessionStore);
  private readonly injector = inject(Injector);
  private readonly patience = new Timer();
  private lastStep: Promise<void> | null = null;
  private held: HeldInput[] = [];
  private isReleasing = false;
  private isInTurn = false;

  private isOpening = false;
  private isDialogStep = false;
  private leadsToDialog = false;

  /** The till has been held for so long that the cashier must be told why. */
  readonly isSlow = signal(false);

  /** A bill is being paid. The scan field is open for the next one, even behind the payment dialog. */
  isBillLeaving = false;

  constructor() {
    inject(DestroyRef).onDestroy(() => (this.held = []));
  }

  /** Whether input that comes now has to be held. */
  get isWaiting(): boolean {
    return this.lastStep !== null || (this.isReleasing && !this.isInTurn);
  }

  /** Scans line up by themselves, so their text goes on in the scan field until something else is held. */
  get takesScanText(): boolean {
    return !this.isReleasing && !this.isOpening;
  }

  get isHolding(): boolean {
    return this.held.length > 0;
  }

  /** The step under way is a dialog's own, which may be left meanwhile. Keys typed ahead of that have their turn first. */
  get letsDialogClose(): boolean {
    return this.isDialogStep && !this.isHolding;
  }

  /** If the step answers true, the held keys are for the dialog that it has led to. */
  async lineUp(step: () => unknown): Promise<void> {
    if (!this.lastStep) {
      this.patience.after(UNNOTICED_MS, () => this.isSlow.set(true));
    }
    const done = Promise.allSettled([this.lastStep]).then(async () => {
      this.leadsToDialog = false;
      this.leadsToDialog = (await step()) === true;
    });
    this.lastStep = done;
    try {
      await done;
    } finally {
      if (this.lastStep === done) {
        this.lastStep = null;
        this.patience.cancel();
        this.isSlow.set(false);
      }
    }
  }

  /** What a dialog finds or books while it stays open, and may be left meanwhile. */
  async lineUpInDialog(step: () => Promise<boolean>): Promise<void> {
    await this.lineUp(() => {
      this.isDialogStep = true;
      return step().finally(() => (this.isDialogStep = false));
    });
  }

  /** The step that decides whether the till is open at all, so that no text is a scan. */
  async openAfter(step: () => Promise<unknown>): Promise<void> {
    this.isOpening = true;
    await this.lineUp(step).finally(() => (this.isOpening = false));
  }

  async letBillLeave(step: () => Promise<void>): Promise<void> {
    this.isBillLeaving = true;
    await this.lineUp(step).finally(() => (this.isBillLeaving = false));
  }

  /** Answers how to withdraw it. */
  hold(act: HeldInput['act'], turnAway?: HeldInput['turnAway']): () => void {
    const input = { act, turnAway };
    if (this.isInTurn) {
      // Its own turn has started a step, which it now waits for.
      this.held.unshift(input);
    } else {
      this.held.push(input);
    }
    if (!this.isReleasing) {
      void this.release();
    }
    return () => (this.held = this.held.filter((other) => other !== input));
  }

  /** What they were meant for did not come about. */
  dropHeld(): void {
    if (this.isHolding) {
      this.warning.show();
      this.held.splice(0).forEach(({ turnAway }) => turnAway?.());
    }
  }

  /** A dialog may have opened, or stayed open, while a scan waited. Then the user is told that it was not taken. */
  turnsScanAway(): boolean {
    const isUnderDialog = this.modals.top !== undefined;
    if (isUnderDialog) {
      this.warning.show();
    }
    return isUnderDialog;
  }

  private async release(): Promise<void> {
    this.isReleasing = true;
    while (this.held.length > 0) {
      if (this.session.locked()) {
        await this.untilUnlocked();
      } else if (this.lastStep) {
        await this.untilAnswered(this.lastStep);
      } else {
        await this.takeNext();
        await untilDrawn();
      }
    }
    this.isReleasing = false;
  }

  /** One that fails must not stop those behind it. */
  private async takeNext(): Promise<void> {
    this.isInTurn = true;
    try {
      await this.held.shift()?.act();
    } catch (failure) {
      this.injector.get(ErrorHandler).handleError(failure);
    } finally {
      this.isInTurn = false;
    }
  }

  /** The lock screen would swallow the rest, such as the payment that was confirmed just before it. */
  private untilUnlocked(): Promise<void> {
    const { promise, resolve } = Promise.withResolvers<void>();
    const watch = effect(() => (this.session.locked() ? undefined : resolve()), { injector: this.injector });
    return promise.finally(() => watch.destroy());
  }

  /** What was meant for the till must not answer a dialog that came up, or stayed open, with the answer. */
  private async untilAnswered(step: Promise<void>): Promise<void> {
    await Promise.allSettled([step]);
    await untilDrawn();
    if (!this.lastStep && !this.leadsToDialog && this.modals.top) {
      this.dropHeld();
    }
  }
}

function untilDrawn(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve));
}
