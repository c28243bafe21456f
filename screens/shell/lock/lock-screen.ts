import { Component, DestroyRef, inject } from '@angular/core';
import { EmployeeSessionStore } from '#screens/shared/session/employee-session-store';
import { Autofocus } from '#screens/shared/ui/focus';
import { Icon } from '#screens/shared/ui/icon';
import { PinPad } from '#screens/shared/ui/pin-pad';
import { LockStore } from './lock-store';

@Component({
  selector: 'app-lock-screen',
  imports: [Autofocus, Icon, PinPad],
  templateUrl: './lock-screen.html',
  styleUrl: './lock-screen.css',
})
export class LockScreen {
  protected readonly store = inject(LockStore);
  protected readonly session = inject(EmployeeSessionStore).session;

  constructor() {
    const focusedBefore = document.activeElement;
    inject(DestroyRef).onDestroy(() => {
      // The screen beneath can take the focus only once this render has made it live again.
      queueMicrotask(() => focusedBefore instanceof HTMLElement && focusedBefore.focus({ preventScroll: true }));
    });
  }
}
