/*
 * Loads the access store from its JSON file and gives callers a store with the roles the counters
 * need. A missing file is replaced by the defaults, a broken one is renamed and then replaced, and
 * a readable one is repaired and written back only if the repair changed it.
 */
import { randomUUID } from 'node:crypto';
import { isRecord } from '#common/plain-values';
import { ADMIN_ROLE_CODE, type ActionCode } from '#common/staff/access-codes';
import type { AccessRole, AccessStore } from '#common/staff/access-store';
import { log } from '#core/logging/log';
import { readTextIfPresent, writeJsonAtomically } from '#core/platform/atomic-file';
import { renameFile } from '#core/platform/file-system';
import { userDataPath } from '#core/platform/platform';
import { CASHIER_ACTIONS, defaultAccessStore, SHIFT_ACTIONS } from './default-access-store.ts';

const COUNTER_ROLE_CODES = ['BILLING', 'CASHIER', 'CASHIER_BILLING'];

/** The stored access store, created, repaired or begun afresh as needed. A failure of the disk is raised. */
export function readAccessStore(): AccessStore {
  const text = readTextIfPresent(storePath());
  if (text === null) {
    return startWithDefaults();
  }
  let store: AccessStore;
  let repaired: boolean;
  try {
    store = parseStore(text);
    // Inside the try as well, because a CASHIER role without an action list makes the repair
    // throw, and such a file counts as unreadable.
    repaired = repairRoles(store.roles);
  } catch (failure) {
    // The rename must come before the defaults are written, or they would overwrite the old text.
    renameFile(storePath(), `${storePath()}.unreadable-${Date.now()}`);
    log.error('[AccessControl] Falling back to defaults.', failure);
    return startWithDefaults();
  }
  // Outside the try, so that a failed write is raised and does not get a readable file set aside.
  if (repaired) {
    writeAccessStore(store);
  }
  return store;
}

export function writeAccessStore(store: AccessStore): void {
  writeJsonAtomically(storePath(), store);
}

/**
 * Looks no deeper than the version and the two lists of records; the fields of a role or user are
 * not checked.
 */
export function isAccessStore(value: unknown): value is AccessStore {
  return (
    isRecord(value) && value['formatVersion'] === 1 && isRecordList(value['roles']) && isRecordList(value['users'])
  );
}

function isRecordList(value: unknown): boolean {
  return Array.isArray(value) && value.every(isRecord);
}

function storePath(): string {
  return userDataPath('configuration', 'access-control.json');
}

function startWithDefaults(): AccessStore {
  const store = defaultAccessStore();
  writeAccessStore(store);
  return store;
}

function parseStore(text: string): AccessStore {
  const store: unknown = JSON.parse(text);
  if (!isAccessStore(store)) {
    throw new Error('The access store has an unsupported format.');
  }
  return store;
}

/** Restores what the counters cannot work without. True when anything was missing. */
function repairRoles(roles: AccessRole[]): boolean {
  const before = JSON.stringify(roles);
  for (const fallback of defaultAccessStore().roles) {
    if (COUNTER_ROLE_CODES.includes(fallback.code) && !roles.some((role) => role.code === fallback.code)) {
      const isIdTaken = roles.some((role) => role.id === fallback.id);
      roles.push({ ...fallback, id: isIdTaken ? randomUUID() : fallback.id });
    }
  }
  grantActions(roles, 'CASHIER', CASHIER_ACTIONS);
  grantActions(roles, ADMIN_ROLE_CODE, SHIFT_ACTIONS);
  return JSON.stringify(roles) !== before;
}

/**
 * Adds the missing actions at the end and keeps the others. Does nothing if no role has the code.
 */
function grantActions(roles: AccessRole[], roleCode: string, actions: ActionCode[]): void {
  const role = roles.find(({ code }) => code === roleCode);
  role?.actions.push(...actions.filter((action) => !role.actions.includes(action)));
}
