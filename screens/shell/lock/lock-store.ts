import { inject, Injectable, signal } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { INCORRECT_PIN, PIN_LENGTH } from '#common/staff/pin';
import { LOGIN_DISABLED, shopUserAccessId } from '#common/staff/shop-user';
import { AccessService } from '#screens/shared/access/access-service';
import { desktopBridge } from '#screens/shared/clients/desktop-bridge';
import { failureText } from '#screens/shared/format/failure-text';
import { EmployeeSessionStore } from '#screens/shared/session/employee-session-store';
import { findLoginList, withoutLongWait } from '#screens/shared/session/login-list';
import { Busy } from '#screens/shared/state/busy';
import { latinKey } from '#screens/shared/ui/latin-key';

export function isLockKey(event: KeyboardEvent): boolean {
  return event.ctrlKey && latinKey(event).toLowerCase() === 'l';
}

/** The PIN typed on the lock screen and its check. */
@Injectable()
export class LockStore {
  private readonly session = inject(EmployeeSessionStore);
  private readonly access = inject(AccessService);

  readonly lockPin = signal('');
  readonly lockError = signal('');
  readonly unlocking = new Busy();

  lock(): void {
    this.startAgain('');
    this.session.lock();
  }

  async addLockDigit(digit: string): Promise<void> {
    if (!this.unlocking.active() && this.lockPin().length < PIN_LENGTH) {
      this.lockPin.update((pin) => pin + digit);
      this.lockError.set('');
      await this.unlock();
    }
  }

  eraseLockDigit(): void {
    this.lockPin.update((pin) => pin.slice(0, -1));
    this.lockError.set('');
  }

  async unlock(): Promise<void> {
    const bridge = desktopBridge();
    const employeeId = this.session.session()?.employeeId;
    const pin = this.lockPin();
    if (!bridge || !employeeId || pin.length !== PIN_LENGTH) {
      return;
    }
    await this.unlocking.run(async () => {
      const refusal = await this.checkIn(bridge, employeeId, pin).catch((failure: unknown) =>
        failureText(failure, 'Unable to unlock.'),
      );
      this.startAgain(refusal ?? '');
      if (refusal === null) {
        this.session.unlock();
      }
    });
  }

  /** While the window is locked no key gets past this. */
  onKeydown(event: KeyboardEvent): void {
    if (isLockKey(event)) {
      this.lock();
    } else if (!this.session.locked()) {
      return;
    } else if (/^\d$/.test(event.key)) {
      void this.addLockDigit(event.key);
    } else if (event.key === 'Backspace') {
      this.eraseLockDigit();
    } else if (event.key === 'Enter') {
      void this.unlock();
    }
    event.stopImmediatePropagation();
    const worksTheKeypad = event.key === 'Tab' || event.key === ' ';
    if (!worksTheKeypad) {
      event.preventDefault();
    }
  }

  /** The core gives present rights with each PIN check, and the window may still have those of the sign-in. */
  private async checkIn(bridge: DesktopBridge, employeeId: string, pin: string): Promise<string | null> {
    const refusal = await this.refusalOf(bridge, employeeId, pin);
    if (refusal === null) {
      await this.access.load(true);
    }
    return refusal;
  }

  /** The PIN is checked where the login would check it. Someone whom it no longer offers as a shop user is sent there. */
  private async refusalOf(bridge: DesktopBridge, employeeId: string, pin: string): Promise<string | null> {
    if (this.access.store()?.activeUserId === shopUserAccessId(employeeId)) {
      const { people, loginSource } = await withoutLongWait(bridge, findLoginList(bridge));
      if (loginSource === 'LOCAL' || !people.some(({ id }) => id === employeeId)) {
        this.session.expel();
        return LOGIN_DISABLED;
      }
      const offline = loginSource === 'ERP_OFFLINE';
      const answer = await bridge.activation.erpLogin({ userId: employeeId, pin, offline });
      return answer.ok ? null : answer.error.message || INCORRECT_PIN;
    }
    const answer = await bridge.employee.verifyPin({ employeeId, pin });
    return answer.ok ? null : answer.message || INCORRECT_PIN;
  }

  private startAgain(error: string): void {
    this.lockPin.set('');
    this.lockError.set(error);
  }
}
