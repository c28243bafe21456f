import { Component, effect, inject, untracked } from '@angular/core';
import { Router, RouterOutlet } from '@angular/router';
import { AccessService } from '#screens/shared/access/access-service';
import { ModalStack } from '#screens/shared/dialogs/modal-stack';
import { EmployeeSessionStore } from '#screens/shared/session/employee-session-store';
import { LayoutPreferenceService } from '#screens/shared/session/layout-preference-service';
import { ShopProfileStore } from '#screens/shared/session/shop-profile-store';
import { listenToWindowKeys } from '#screens/shared/ui/window-keys';
import { LockScreen } from '../lock/lock-screen';
import { LockStore } from '../lock/lock-store';
import { Statusbar } from '../status-bar/statusbar';
import { Sidebar } from './sidebar';
import { Topbar } from './topbar';

/** The frame around every screen behind the login. */
@Component({
  selector: 'app-shell',
  imports: [LockScreen, RouterOutlet, Sidebar, Statusbar, Topbar],
  providers: [LockStore],
  templateUrl: './app-shell.html',
  styleUrl: './app-shell.css',
})
export class AppShell {
  private readonly sessions = inject(EmployeeSessionStore);
  private readonly router = inject(Router);

  protected readonly layout = inject(LayoutPreferenceService);
  protected readonly modals = inject(ModalStack);
  protected readonly locked = this.sessions.locked;

  constructor() {
    effect(() => {
      if (this.sessions.expelled()) {
        untracked(() => void this.router.navigateByUrl('/login'));
      }
    });
    const access = inject(AccessService);
    effect(() => {
      if (!this.locked() && !access.canOpen(this.router.url)) {
        untracked(() => void this.router.navigateByUrl('/access-denied', { replaceUrl: true }));
      }
    });
    const lock = inject(LockStore);
    listenToWindowKeys((event) => lock.onKeydown(event));
    inject(ShopProfileStore)
      .initialize()
      .catch((failure: unknown) => console.error('[Application Shell] Unable to initialize shop profile.', failure));
  }
}
