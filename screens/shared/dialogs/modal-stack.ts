import { Injectable } from '@angular/core';
import { focusNextControl } from '../ui/focus';

export interface OpenModal {
  readonly element: HTMLElement;
  readonly level: number;
  /** Asks first when something was typed in it. */
  readonly mayClose: () => boolean | Promise<boolean>;
  /** Where the focus goes back to. */
  opener: Element | null;
}

/** The open dialogs and drawers, lowest first. */
@Injectable({ providedIn: 'root' })
export class ModalStack {
  private modals: OpenModal[] = [];
  private returningTo: Element | null = null;

  get top(): OpenModal | undefined {
    return this.modals.at(-1);
  }

  open(element: HTMLElement, mayClose: OpenModal['mayClose']): OpenModal {
    const level = (this.top?.level ?? 0) + 1;
    const modal = { element, level, mayClose, opener: this.returningTo ?? document.activeElement };
    this.modals.push(modal);
    return modal;
  }

  async mayCloseAll(): Promise<boolean> {
    for (const modal of this.modals.toReversed()) {
      if (!(await modal.mayClose())) {
        return false;
      }
    }
    return true;
  }

  /** A modal that opens as another closes takes over its opener, whichever of the two happens first. */
  close(modal: OpenModal, handFocusBack: boolean): void {
    this.modals = this.modals.filter((other) => other !== modal);
    for (const other of this.modals) {
      if (modal.element.contains(other.opener)) {
        other.opener = modal.opener;
      }
    }
    if (handFocusBack) {
      this.returningTo = modal.opener;
      queueMicrotask(() => {
        this.returningTo = null;
        this.handFocusBack(modal.opener);
      });
    }
  }

  /** A screen that has already placed the focus itself is left alone. The opener may be gone with its row. */
  private handFocusBack(opener: Element | null): void {
    if (opener instanceof HTMLElement && document.activeElement === document.body) {
      opener.focus({ preventScroll: true });
      if (opener.matches(':disabled')) {
        focusNextControl(opener);
      } else if (!opener.isConnected) {
        const frame = (this.top?.element ?? document).querySelector<HTMLElement>('[aria-modal], main');
        frame?.focus({ preventScroll: true });
      }
    }
  }
}
