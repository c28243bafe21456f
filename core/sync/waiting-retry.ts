import type { IncomingChange } from '#common/sync/sync-exchange';
import { transaction, updateRow } from '#core/database/connection';
import { withoutOutboxCapture } from '#core/database/erase/erase-outbox';
import { applyChange, tableOf } from './incoming-change.ts';
import { readRow } from './synced-rows.ts';
import { endWaitOfRow, recordProblem, requireClash, type WaitingChange, waitingChanges } from './waiting-changes.ts';

const SLICE_CHANGES = 200;

/** Thrown to roll back an attempt that was only partly possible. */
const UNDO = new Error('The attempt is undone.');

/** Tries the waiting changes again, once the other changes of their round are in. */
export class WaitingRetry {
  /** Rows inserted or overwritten. */
  written = 0;
  private ended = 0;
  private readonly deviceId: string;

  constructor(deviceId: string) {
    this.deviceId = deviceId;
  }

  /** Goes on until a pass applies none. It pauses after each committed slice, so that other work can come in. */
  *slices(): Generator<void> {
    let progressed = true;
    while (progressed) {
      progressed =
        (yield* this.pass((slice) => this.tryEach(slice, { isLastResort: false }))) ||
        (yield* this.pass((slice) => this.tryTogether(slice.map(({ change }) => change).filter(updatesLiveRow)))) ||
        (yield* this.pass((slice) => this.tryEach(slice, { isLastResort: true })));
    }
  }

  private *pass(attempt: (slice: WaitingChange[]) => void): Generator<void, boolean> {
    const endedBefore = this.ended;
    for (let after = 0; ;) {
      const slice = waitingChanges(after, SLICE_CHANGES);
      const last = slice.at(-1);
      if (!last) {
        return this.ended > endedBefore;
      }
      transaction(() => withoutOutboxCapture(() => attempt(slice)));
      after = last.position;
      yield;
    }
  }

  private tryEach(slice: WaitingChange[], { isLastResort }: { isLastResort: boolean }): void {
    for (const waiting of slice) {
      try {
        this.written += Number(this.apply(waiting.change, isLastResort));
        this.ended += 1;
      } catch (failure) {
        const clash = requireClash(failure);
        if (isLastResort) {
          recordProblem(waiting, clash);
        }
      }
    }
  }

  /** Rows that swapped their names wait for each other. A deleted row holds no name, so all give theirs up at once. */
  private tryTogether(changes: IncomingChange[]): void {
    if (changes.length < 2) {
      return;
    }
    let possible = changes;
    try {
      transaction(() => {
        changes.forEach((change) => updateRow(tableOf(change).name, change.entityId, { is_deleted: 1 }));
        possible = changes.filter((change) => this.overwrites(change));
        if (possible.length < changes.length) {
          throw UNDO;
        }
      });
    } catch (failure) {
      if (failure !== UNDO) {
        throw failure;
      }
      return this.tryTogether(possible);
    }
    this.written += changes.length;
    this.ended += changes.length;
  }

  private overwrites(change: IncomingChange): boolean {
    try {
      return this.apply(change, false);
    } catch (failure) {
      requireClash(failure);
      return false;
    }
  }

  private apply(change: IncomingChange, isLastResort: boolean): boolean {
    return transaction(() => {
      endWaitOfRow(change);
      return applyChange(change, { deviceId: this.deviceId, isLastResort });
    });
  }
}

function updatesLiveRow(change: IncomingChange): boolean {
  return change.payload.data?.['is_deleted'] === 0 && readRow(tableOf(change), change.entityId)?.['is_deleted'] === 0;
}
