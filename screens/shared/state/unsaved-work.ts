import { DestroyRef, inject } from '@angular/core';
import { MessageBoxes } from '../dialogs/message-boxes';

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

/** The leave check of a page with a form, which asks also before the window closes. */
export function injectLeaveQuestion(isUnsaved: () => boolean): () => boolean | Promise<boolean> {
  const boxes = inject(MessageBoxes);
  const box = { acceptLabel: 'Leave', rejectLabel: 'Stay', danger: true };
  askBeforeClosing(isUnsaved);
  return () => !isUnsaved() || boxes.confirm('Leave without saving what you typed here?', box);
}
