import { DestroyRef, inject } from '@angular/core';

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
