import { DestroyRef, inject } from '@angular/core';
import { desktopBridge } from '../clients/desktop-bridge';

/** Reads again, once the Main / Host is back, what a counter could not ask it for. */
export function readOnceConnected(isUnread: () => boolean, read: () => unknown): void {
  const stop = desktopBridge()?.pos.onSalesEvent(({ eventType }) => {
    if (eventType === 'HUB_RECONNECTED' && isUnread()) {
      read();
    }
  });
  inject(DestroyRef).onDestroy(() => stop?.());
}
