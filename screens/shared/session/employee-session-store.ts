import { computed, inject, Injectable, signal } from '@angular/core';
import { isRecord, optionalText } from '#common/plain-values';
import { MessageBoxes } from '../dialogs/message-boxes';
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
  /** The user of the access store who became active by this sign-in. */
  accessUserId?: string;
}

/** Who is signed in at this window, and whether the window is locked. */
@Injectable({ providedIn: 'root' })
export class EmployeeSessionStore {
  private readonly boxes = inject(MessageBoxes);
  private readonly current = signal(readSession());
  private readonly lockFlag = signal(this.canLock() && sessionStore.read(LOCK_KEY) !== null);
  private readonly expelledFlag = signal(false);

  readonly session = this.current.asReadonly();
  readonly locked = this.lockFlag.asReadonly();
  /** The session was ended for its holder, not by them. */
  readonly expelled = this.expelledFlag.asReadonly();
  readonly loggedIn = computed(() => this.current() !== null);
  readonly initials = computed(() => initialsOf(this.current()?.name ?? 'User'));

  set(session: EmployeeSession): void {
    sessionStorage.setItem(SESSION_KEY, JSON.stringify(session));
    this.current.set(session);
    this.expelledFlag.set(false);
  }

  /** Ties a new session to the active user. False when the session is tied to another. */
  claim(accessUserId: string): boolean {
    const session = this.current();
    if (session && !session.accessUserId) {
      this.set({ ...session, accessUserId });
    }
    return (session?.accessUserId ?? accessUserId) === accessUserId;
  }

  clear(): void {
    sessionStore.write(SESSION_KEY, null);
    this.current.set(null);
    this.unlock();
  }

  /** A question that was left open would outlast its screen, for anyone at the login to answer. */
  expel(): void {
    this.boxes.decline();
    this.clear();
    this.expelledFlag.set(true);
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
    accessUserId: optionalText(stored.accessUserId) ?? undefined,
  };
}
