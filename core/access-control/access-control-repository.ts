import type { AccessRole, AccessStore, AccessUser, AccessUserInput, RoleInput } from '#common/staff/access-store';
import type { PermissionEntry } from '#common/staff/shop-user';
import { singleInstance } from '#core/platform/single-instance';
import { putRole, putUser, removeRole, removeUser } from './access-store-edits.ts';
import { isAccessStore, readAccessStore, writeAccessStore } from './access-store-file.ts';
import {
  buildShopUserSession,
  withShopUserSession,
  type SessionHolder,
  type ShopUserSession,
} from './shop-user-session.ts';

type Session = { kind: 'SHOP_USER'; placed: ShopUserSession } | { kind: 'MAIN_HOST'; snapshot: AccessStore };

/** This computer's roles and users, and who is signed in at it. */
export class AccessControlRepository {
  private session: Session | undefined;

  static getInstance(): AccessControlRepository {
    return singleInstance(AccessControlRepository);
  }

  /** The store as the screens apply it: with the current session, if there is one. */
  getStore(): AccessStore {
    if (this.session?.kind === 'MAIN_HOST') {
      return structuredClone(this.session.snapshot);
    }
    const store = readAccessStore();
    return this.session ? withShopUserSession(store, this.session.placed) : store;
  }

  saveRole(input: RoleInput): AccessRole {
    return edit((store) => putRole(store, input));
  }

  deleteRole(id: string): void {
    edit((store) => removeRole(store, id));
  }

  saveUser(input: AccessUserInput): AccessUser {
    return edit((store) => putUser(store, input));
  }

  deleteUser(id: string): void {
    edit((store) => removeUser(store, id));
  }

  /** A copy of the stored store with that user signed in. This computer's own user and session stay as they are. */
  storeFor(userId: string): AccessStore {
    const stored = readAccessStore();
    if (!hasActiveUser(stored, userId)) {
      throw new Error('Active user not found.');
    }
    return { ...stored, activeUserId: userId };
  }

  setActiveUser(id: string): AccessStore {
    const store = { ...this.storeFor(id), updatedAt: Date.now() };
    writeAccessStore(store);
    // Only now: a session ended by a refused change would leave the file's last user, often the Admin, in charge.
    this.session = undefined;
    return store;
  }

  markCloudPending(message = 'Configuration changed locally.'): AccessStore {
    const store = readAccessStore();
    store.cloudSync = { status: 'PENDING', lastAttemptAt: Date.now(), message };
    writeAccessStore(store);
    return store;
  }

  setErpSession(user: SessionHolder, permissions: PermissionEntry[]): void {
    this.session = { kind: 'SHOP_USER', placed: buildShopUserSession(readAccessStore(), user, permissions) };
  }

  /** Adopts the store that the Main / Host answered with a successful PIN check. */
  setRemoteSession(store: unknown): void {
    if (!isAccessStore(store)) {
      throw new Error('Invalid Main / Host access session.');
    }
    if (!hasActiveUser(store, store.activeUserId)) {
      throw new Error('Main / Host login user is unavailable.');
    }
    this.session = { kind: 'MAIN_HOST', snapshot: structuredClone(store) };
  }
}

function hasActiveUser(store: AccessStore, id: string): boolean {
  return store.users.some((user) => user.id === id && user.active);
}

function edit<Result>(change: (store: AccessStore) => Result): Result {
  const store = readAccessStore();
  const result = change(store);
  writeAccessStore({
    ...store,
    updatedAt: Date.now(),
    cloudSync: { status: 'PENDING', lastAttemptAt: null, message: 'Waiting for secure Config DB sync endpoint.' },
  });
  return result;
}
