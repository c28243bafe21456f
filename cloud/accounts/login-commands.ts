/*
 * Carries out the operator's login commands on the stored user and queues them for the computer
 * that keeps the employee. A queued command is handed out on every pull until that computer
 * acknowledges it. Until then it is also applied again after each list the computer pushes.
 */
import { randomUUID } from 'node:crypto';
import type { LoginCommand } from '#common/staff/login-exchange';
import { atomically, type CloudDatabase } from '../database.ts';
import type { Caller } from '../http/route.ts';
import { requireUser, storePin } from './users.ts';

export type LoginAction = 'RESET_PIN' | 'DISABLE_LOGIN' | 'ENABLE_LOGIN';

interface Acknowledgement {
  id: string;
  status: string;
  error?: string | undefined;
}

/**
 * SQLite reads a negative LIMIT as none, so reapplying covers every pending command.
 */
const NO_LIMIT = -1;

/** Takes effect at the service at once and, for an employee, waits for the computer that keeps them. */
export function orderLoginCommand(database: CloudDatabase, userId: string, action: LoginAction): void {
  atomically(database, () => {
    const user = requireUser(database, userId);
    applyAtService(database, userId, action);
    // The first administrator belongs to no computer, so there is nobody to wait for.
    if (user.device_id !== null) {
      database
        .prepare('INSERT INTO login_commands (id, user_id, action, created_at) VALUES (?, ?, ?, ?)')
        .run(randomUUID(), userId, action, Date.now());
    }
  });
}

/**
 * The order matters when commands are replayed: a disable followed by an enable must end as
 * ACTIVE.
 */
export function pendingCommands({ database, device }: Caller, limit = NO_LIMIT): LoginCommand[] {
  return database
    .prepare<[string, number], LoginCommand>(
      `SELECT command.id, command.user_id AS employeeId, command.action
       FROM login_commands AS command
       JOIN users ON users.id = command.user_id
       WHERE users.device_id = ? AND command.status = 'PENDING'
       ORDER BY command.sequence
       LIMIT ?`,
    )
    .all(device.id, limit);
}

export function acknowledgeCommands({ database, device }: Caller, results: Acknowledgement[]): void {
  // Only the employee's own computer can settle a command, and only once; otherwise no row
  // matches.
  const settle = database.prepare(
    `UPDATE login_commands SET status = ?, error = ?
     WHERE id = ? AND status = 'PENDING' AND user_id IN (SELECT id FROM users WHERE device_id = ?)`,
  );
  atomically(database, () => {
    for (const { id, status, error } of results) {
      settle.run(status, error ?? null, id, device.id);
    }
  });
}

/** A list pushed before its computer saw a command must not undo that command. */
export function reapplyPendingCommands(caller: Caller): void {
  for (const command of pendingCommands(caller)) {
    applyAtService(caller.database, command.employeeId, command.action);
  }
}

/**
 * Each action sets fixed values, so applying it twice does no more than once. A reset passes no
 * verifier, which removes the stored salt and hash.
 */
function applyAtService(database: CloudDatabase, userId: string, action: string): void {
  if (action === 'RESET_PIN') {
    storePin(database, userId, 'RESET_REQUIRED');
    return;
  }
  const status = action === 'DISABLE_LOGIN' ? 'DISABLED' : 'ACTIVE';
  database.prepare('UPDATE users SET access_status = ? WHERE id = ?').run(status, userId);
}
