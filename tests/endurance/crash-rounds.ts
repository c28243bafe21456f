import { expect, onTestFinished, vi } from 'vitest';
import { Computer } from '../support/computer.ts';

/** Kills of each kind. `ORMIDA_CRASH_ROUNDS=60` makes 300 of a single computer. */
export const ROUNDS = Number(process.env['ORMIDA_CRASH_ROUNDS'] ?? 2);

export function newComputer(): Computer {
  const computer = new Computer();
  onTestFinished(() => computer.discard());
  return computer;
}

/** Repeats the work until the core dies under it. Any other failure is the test's. */
export async function untilKilled(
  work: () => Promise<unknown>,
  failure = 'The connection to Ormida ERP was lost.',
): Promise<void> {
  const repeat = async () => {
    for (;;) {
      await work();
    }
  };
  await expect(repeat()).rejects.toThrow(failure);
}

export async function expectSyncToSettle({ bridge }: Computer): Promise<void> {
  await vi.waitFor(async () => {
    await bridge.cloudSync.syncNow();
    expect(await bridge.cloudSync.getStatus()).toMatchObject({ cloud: 'ONLINE', pendingChanges: 0, failedChanges: 0 });
  }, 45_000);
}
