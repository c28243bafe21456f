import { DestroyRef, inject, Injectable } from '@angular/core';
import { ModalStack } from '#screens/shared/dialogs/modal-stack';
import { ScannerGuard } from '#screens/shared/scanner/scanner-guard';
import { EmployeeSessionStore } from '#screens/shared/session/employee-session-store';
import { actAsBrowser, clickAgain, hearAgain } from '#screens/shared/ui/press-again';
import { LineEditing } from '../cart/line-editing';
import { InputQueue } from '../frame/input-queue';
import { QUANTITY_EDITOR, SCAN_FIELD } from '../frame/till-focus';
import { ScanFlow } from '../scanning/scan-flow';
import { isScanText, isTillKey, type KeyPress } from './key-press';
import { TillKeyboard } from './till-keyboard';

const MODIFIER_KEYS = ['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock'];

/**
 * The one entrance of the till's keys and clicks. While earlier input waits for its answer, everything but the text of
 * further scans is held here, whole, and then happens as if it were done at that moment.
 */
@Injectable()
export class TillInput {
  private readonly keyboard = inject(TillKeyboard);
  private readonly queue = inject(InputQueue);
  private readonly scanning = inject(ScanFlow);
  private readonly editing = inject(LineEditing);
  private readonly guard = inject(ScannerGuard);
  private readonly modals = inject(ModalStack);
  private readonly session = inject(EmployeeSessionStore);
  /** Where the pointer went down while input was held. Its click waits too, even if the answer has come in between. */
  private heldPress: EventTarget | null = null;

  constructor() {
    this.guard.screen = {
      holdKey: (event, beforeTyping) => this.holdCharacter(event, beforeTyping),
      holdsScan: (code) => this.holdsScan(code),
      noteRefused: (code) => this.noteRefused(code),
    };
    inject(DestroyRef).onDestroy(() => (this.guard.screen = null));
  }

  hearKey(event: KeyboardEvent): void {
    const press = this.keyboard.read(event);
    const isCommand = isTillKey(press);
    if (MODIFIER_KEYS.includes(event.key) || (press.modified && !isCommand)) {
      return;
    }
    if (isCommand && event.key !== 'Escape') {
      this.finishTyping();
    }
    if (this.mustWait(press)) {
      swallow(event);
      this.queue.hold(() => this.pressInTurn(event));
    } else if (!this.queue.isWaiting || this.leavesDialog(press)) {
      this.keyboard.handleShortcut(event, press);
    }
  }

  hearMouseDown(event: MouseEvent): void {
    this.heldPress = this.mustClickWait() ? event.target : null;
    if (this.heldPress) {
      swallow(event);
    }
  }

  /** The browser makes no click of a press beside a dialog that has closed before the pointer came up. */
  hearMouseUp(event: MouseEvent): void {
    const pressed = this.heldPress;
    if (pressed instanceof Element && pressed.matches('app-dialog') && !pressed.isConnected) {
      this.heldPress = null;
      this.queue.hold(() => this.clickInTurn(pressed, event));
    }
  }

  hearClick(event: MouseEvent): void {
    const { target } = event;
    // The browser makes such a click of a key, which has had its turn.
    const isOfKey = event.isTrusted && event.detail === 0;
    if (isOfKey || !(target instanceof Element)) {
      return;
    }
    // In the scan bar, the product is chosen that its text stands for.
    if (!target.closest(`#${QUANTITY_EDITOR}, app-scan-bar`)) {
      this.finishTyping();
    }
    if (this.heldPress || this.mustClickWait()) {
      this.heldPress = null;
      swallow(event);
      this.queue.hold(() => this.clickInTurn(target, event));
    }
  }

  private mustWait(press: KeyPress): boolean {
    const isTakenAtOnce = (this.queue.takesScanText && isScanText(press)) || this.leavesDialog(press);
    return this.queue.isWaiting && !isTakenAtOnce;
  }

  /** Once a dialog has been left during its own step, a click is for the till, and so follows the scans before it. */
  private mustClickWait(): boolean {
    const isInDialog = this.queue.letsDialogClose && this.modals.top !== undefined;
    return this.queue.isWaiting && !isInDialog;
  }

  private leavesDialog({ key }: KeyPress): boolean {
    return key === 'Escape' && this.queue.letsDialogClose;
  }

  /** Where the focus is now says nothing of where it will be when the key's turn comes. The lock screen holds no key. */
  private holdCharacter(event: KeyboardEvent, beforeTyping: () => void): (() => void) | undefined {
    const isHeld = !this.session.locked() && this.mustWait(this.keyboard.read(event));
    return isHeld ? this.queue.hold(() => this.pressInTurn(event, beforeTyping)) : undefined;
  }

  private holdsScan(code: string): boolean {
    const isTakenAtOnce = this.queue.takesScanText && document.activeElement?.id === SCAN_FIELD;
    const isHeld = this.queue.isWaiting && !isTakenAtOnce && !this.session.locked();
    if (isHeld) {
      const turnAway = () => this.noteMissed(code);
      this.queue.hold(() => this.guard.handOver(code), turnAway);
    }
    return isHeld;
  }

  /** Behind a payment that waits, it is the next customer's. */
  private noteRefused(code: string): void {
    const note = () => this.noteMissed(code);
    if (this.queue.isWaiting) {
      this.queue.hold(note, note);
    } else {
      note();
    }
  }

  /** What a dialog looks up is no goods of the open bill: most of it comes back to the shop. */
  private noteMissed(code: string): void {
    if (!this.modals.top?.element.querySelector('[data-takes-scans]')) {
      this.scanning.noteTurnedAway(code);
    }
  }

  /** A quantity, and a barcode that came without an Enter, count for what is done next. */
  private finishTyping(): void {
    // Input that is held finishes it when its own turn comes: what it follows may not be typed yet.
    if (!this.queue.isWaiting) {
      void this.editing.confirmQuantityEdit();
      this.scanning.takeLeftCode();
    }
  }

  /** A dialog may have covered the place when it was clicked, and be gone now, or the other way round. */
  private clickInTurn(clicked: Element, { clientX, clientY }: MouseEvent): void {
    const target = clicked.matches('app-dialog') ? document.elementFromPoint(clientX, clientY) : clicked;
    const dialog = this.modals.top?.element;
    if (target && (!dialog || dialog.contains(target))) {
      clickAgain(target);
    }
  }

  /** A key may first move the focus to the field that it is for. */
  private async pressInTurn(press: KeyboardEvent, beforeTyping?: () => void): Promise<void> {
    if (hearAgain(press)) {
      await Promise.resolve();
      beforeTyping?.();
      actAsBrowser(press);
    }
  }
}

function swallow(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
