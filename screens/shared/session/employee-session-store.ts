import { computed, Injectable, signal } from '@angular/core';
import { isRecord } from '#common/plain-values';
import { initialsOf } from '../format/initials';
import { sessionStore } from '../state/window-storage';

export const SESSION_KEY = 'ormidaEmployeeSession';
/** Stored, because reloading the window must not open a locked till. */
const LOCK_KEY = 'ormidaWindowLocked';

export interface EmployeeSession {
  employeeId: string;
  name: string;
  roleCode: string;
  at: number;
  /** A temporary administrator of the setup, who has no PIN to unlock with. */
  bootstrap?: boolean;
}

/** Who is signed in at this window, and whether the window is locked. */
@Injectable({ providedIn: 'root' })
export class EmployeeSessionStore {
  private readonly current = signal(readSession());
  private readonly lockFlag = signal(this.canLock() && sessionStore.read(LOCK_KEY) !== null);

  readonly session = this.current.asReadonly();
  readonly locked = this.lockFlag.asReadonly();
  readonly loggedIn = computed(() => this.current() !== null);
  readonly initials = computed(() => initialsOf(this.current()?.name ?? 'User'));

  set(session: EmployeeSession): void {
    sessionStorage.setItem(SESSION_KEY, JSON.stringify(session));
    this.current.set(session);
  }

  clear(): void {
    sessionStore.write(SESSION_KEY, null);
    this.current.set(null);
    this.unlock();
  }

  lock(): void {
    if (this.canLock()) {
      sessionStore.write(LOCK_KEY, 'true');
      this.lockFlag.set(true);
    }
  }

  unlock(): void {
    sessionStore.write(LOCK_KEY, null);
    this.lockFlag.set(false);
  }

  refresh(): void {
    this.current.set(readSession());
  }

  private canLock(): boolean {
    const session = this.current();
    return session !== null && !session.bootstrap;
  }
}

function readSession(): EmployeeSession | null {
  const stored = sessionStore.readJson(SESSION_KEY);
  if (!isRecord(stored) || !stored.employeeId || !stored.name || !stored.roleCode) {
    return null;
  }
  return {
    employeeId: String(stored.employeeId),
    name: String(stored.name),
    roleCode: String(stored.roleCode),
    at: Number(stored.at) || Date.now(),
    bootstrap: Boolean(stored.bootstrap),
  };
}
