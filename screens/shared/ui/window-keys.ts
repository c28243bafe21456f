import { DestroyRef, inject } from '@angular/core';

/**
 * Hands every key press of the window to a listener, before any element sees it, for as long as the calling component
 * lives. Earlier listeners come first, so no screen hears a key while a message box or the lock screen is up.
 */
export function listenToWindowKeys(listener: (event: KeyboardEvent) => void): void {
  window.addEventListener('keydown', listener, { capture: true });
  inject(DestroyRef).onDestroy(() => window.removeEventListener('keydown', listener, { capture: true }));
}
