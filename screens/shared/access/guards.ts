import { EnvironmentInjector, inject, runInInjectionContext } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { type CanActivateFn, type CanDeactivateFn, Router, type UrlTree } from '@angular/router';
import { first, firstValueFrom } from 'rxjs';
import { desktopBridge } from '../clients/desktop-bridge';
import { ModalStack } from '../dialogs/modal-stack';
import { EmployeeSessionStore, SESSION_KEY } from '../session/employee-session-store';
import { sessionStore } from '../state/window-storage';
import { AccessService } from './access-service';

/** Lets the navigation to an address go ahead or not, or names where to go instead. */
type Guard = (address: string, router: Router) => boolean | UrlTree | Promise<boolean | UrlTree>;

function hasSession(): boolean {
  return Boolean(sessionStore.read(SESSION_KEY));
}

/** The router would start all guards at once, and so ask the core on behalf of a window that nobody signed in to. */
export function inOrder(...guards: Guard[]): CanActivateFn {
  return async (_route, state) => {
    const injector = inject(EnvironmentInjector);
    const router = inject(Router);
    for (const guard of guards) {
      const answer = await runInInjectionContext(injector, () => guard(state.url, router));
      if (answer !== true) {
        return answer;
      }
    }
    return true;
  };
}

/**
 * The mouse has a button that turns the page, which no key listener hears. A screen whose save was answered under the
 * lock is left once that is lifted. A reload shows the page under the lock.
 */
async function passesLock(router: Router): Promise<boolean> {
  const { locked } = inject(EmployeeSessionStore);
  if (!router.navigated || !locked()) {
    return true;
  }
  const unlocked = toObservable(locked).pipe(first((isLocked) => !isLocked));
  return router.currentNavigation()?.trigger === 'imperative' && !(await firstValueFrom(unlocked));
}

export const lockGuard: Guard = (_address, router) => passesLock(router);

/** Under an open dialog only the window's own "back" and "forward" turn the page, and its own buttons ask nothing. */
export const openDialogGuard: Guard = (_address, router) =>
  router.currentNavigation()?.trigger === 'imperative' || inject(ModalStack).mayCloseAll();

export const employeeSessionGuard: Guard = (_address, router) => hasSession() || router.parseUrl('/login');

/** The `info` of a navigation to the login that is to end the sign-in. */
export const SIGN_OUT = 'SIGN_OUT';

/** As a guard it runs only once the screen has agreed to be left. */
export const signOutGuard: Guard = (_address, router) => {
  if (router.currentNavigation()?.extras.info === SIGN_OUT) {
    inject(AccessService).logout();
  }
  return true;
};

export const loginPageGuard: Guard = async (_address, router) => {
  if (hasSession()) {
    return router.parseUrl('/dashboard');
  }
  const state = await desktopBridge()
    ?.employee.loginState()
    .catch(() => undefined);
  return state?.setupRequired ? router.parseUrl('/setup') : true;
};

export const installationModeGuard: Guard = async (_address, router) => {
  const bridge = desktopBridge();
  return !bridge || (await bridge.activation.getInstallationMode()) ? true : router.parseUrl('/installation-mode');
};

export const installationModePageGuard: Guard = async (_address, router) =>
  (await desktopBridge()?.activation.getInstallationMode()) ? router.parseUrl('/dashboard') : true;

export const routeAccessGuard: Guard = async (address, router) => {
  const access = inject(AccessService);
  await access.load();
  if (!hasSession()) {
    return router.parseUrl('/login');
  }
  return access.canOpen(address) || router.createUrlTree(['/access-denied'], { queryParams: { from: address } });
};

/** A screen that may hold unsaved work. */
export interface ConfirmsLeave {
  confirmLeave(nextAddress: string): boolean | Promise<boolean>;
}

/** Whoever has lost their session is not offered to stay. */
export const confirmLeaveGuard: CanDeactivateFn<ConfirmsLeave> = async (screen, _route, _state, next) => {
  const { expelled } = inject(EmployeeSessionStore);
  return (await passesLock(inject(Router))) && (expelled() || screen.confirmLeave(next.url));
};
