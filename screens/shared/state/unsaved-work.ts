import { DestroyRef, inject } from '@angular/core';
import { MessageBoxes, type MessageBoxOptions } from '../dialogs/message-boxes';

export const LEAVE_OR_STAY: MessageBoxOptions = { acceptLabel: 'Leave', rejectLabel: 'Stay', danger: true };

const QUESTION = 'Leave without saving what you typed here?';

/** Lets the closing window ask first while there is unsaved work, for as long as the calling component lives. */
export function askBeforeClosing(isUnsaved: () => boolean): void {
  const listener = (event: BeforeUnloadEvent) => {
    if (isUnsaved()) {
      event.preventDefault();
    }
  };
  window.addEventListener('beforeunload', listener);
  inject(DestroyRef).onDestroy(() => window.removeEventListener('beforeunload', listener));
}

/** Lets the closing window ask first until the work has ended, whatever screen is open by then. */
export async function askBeforeClosingDuring<Result>(work: Promise<Result>): Promise<Result> {
  const listener = (event: BeforeUnloadEvent) => event.preventDefault();
  window.addEventListener('beforeunload', listener);
  try {
    return await work;
  } finally {
    window.removeEventListener('beforeunload', listener);
  }
}

/**
 * The leave check of a page with a form, which asks also before the window closes. Asked again, as when "back" is pressed
 * twice or a save is answered meanwhile, it takes back its earlier question.
 */
export function injectLeaveQuestion(isUnsaved: () => boolean): () => boolean | Promise<boolean> {
  const boxes = inject(MessageBoxes);
  askBeforeClosing(isUnsaved);
  return () => {
    boxes.decline(QUESTION);
    return !isUnsaved() || boxes.confirm(QUESTION, LEAVE_OR_STAY);
  };
}
