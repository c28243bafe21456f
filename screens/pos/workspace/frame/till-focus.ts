import { ApplicationRef, DestroyRef, inject, Injectable } from '@angular/core';
import { ModalStack } from '#screens/shared/dialogs/modal-stack';
import { focusAndSelect } from '#screens/shared/ui/focus';
import { InputQueue } from './input-queue';

/** Whichever counter is shown, its one scan field has this id. */
export const SCAN_FIELD = 'pos-scan';
export const QUANTITY_EDITOR = 'pos-quantity-editor';

/**
 * Places the keyboard focus for the flows, which know controls only by their ids. It draws the screen and moves the
 * focus as soon as the current work has finished, not at the next frame: a scanner's next key is already on its way.
 */
@Injectable()
export class TillFocus {
  private readonly application = inject(ApplicationRef);
  private readonly modals = inject(ModalStack);
  private readonly queue = inject(InputQueue);
  private readonly lifetime = inject(DestroyRef);

  /** Focuses a control, or the first control inside a box, and selects its text. */
  moveTo(id: string): void {
    this.onceDrawn(() => {
      const control = document.getElementById(id);
      const dialog = this.modals.top?.element;
      // An answer for a dialog beneath must not take the keys away from the one on top.
      if (!dialog || dialog.contains(control)) {
        focusAndSelect(control);
      }
    });
  }

  /** Whether a control whose id begins like this has the focus. */
  isWithin(idPrefix: string): boolean {
    return document.activeElement?.id.startsWith(idPrefix) === true;
  }

  /** The scan field gets the focus unless a dialog or the quantity editor needs it. */
  focusScan(select = false): void {
    this.onceDrawn(() => {
      const dialog = this.modals.top?.element;
      const field = document.getElementById(SCAN_FIELD);
      if (dialog && !this.queue.isBillLeaving) {
        this.keepInside(dialog);
      } else if (!document.getElementById(QUANTITY_EDITOR)) {
        field?.focus();
        if (select) {
          focusAndSelect(field);
        }
      }
    });
  }

  private keepInside(dialog: HTMLElement): void {
    if (!dialog.contains(document.activeElement)) {
      dialog.querySelector<HTMLElement>('[aria-modal]')?.focus();
    }
  }

  private onceDrawn(step: () => void): void {
    queueMicrotask(() => {
      if (!this.lifetime.destroyed) {
        this.application.tick();
        step();
      }
    });
  }
}
