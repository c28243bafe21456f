import type { EraseCategory } from '#common/database/erase';
import { cloudServicePlace, oweCloudRenewal } from '../cloud-copy.ts';
import { execute, transaction } from '../connection.ts';
import {
  captureTombstones,
  enqueueTombstones,
  touchesCloudCopy,
  withdrawUnsentChanges,
  withoutOutboxCapture,
} from './erase-outbox.ts';
import { BILL_SEQUENCES, eraseSteps, type EraseStep } from './erase-steps.ts';
import { fromClause, hasTable } from './table-rows.ts';

type Counts = Record<string, number>;

/** Erases the categories' rows, whole or not at all, and answers how many went from each table. */
export function eraseRows(resolved: EraseCategory[], { reachesCloud }: { reachesCloud: boolean }): Counts {
  // Bills that live on in an off-site service keep their numbers.
  const keptTable = !reachesCloud && cloudServicePlace() === 'ELSEWHERE' ? BILL_SEQUENCES : null;
  const steps = eraseSteps(resolved).filter(({ table }) => hasTable(table) && table !== keptTable);
  if (touchesCloudCopy(resolved)) {
    oweCloudRenewal();
  }
  return transaction(() => {
    const tombstones = reachesCloud ? captureTombstones(resolved) : [];
    if (!reachesCloud && !resolved.includes('SYNC_QUEUES')) {
      steps.forEach(withdrawUnsentChanges);
    }
    const counts = withoutOutboxCapture(() => runSteps(steps));
    // Last, since the steps may have emptied the outbox.
    enqueueTombstones(tombstones);
    return counts;
  });
}

function runSteps(steps: EraseStep[]): Counts {
  const counts: Counts = {};
  const now = Date.now();
  for (const step of steps) {
    const changed = step.set
      ? execute(`UPDATE ${step.table} SET ${step.set}`, { now })
      : execute(`DELETE ${fromClause(step)}`);
    const name = step.set ? step.countedAs : step.table;
    if (name) {
      counts[name] = (counts[name] ?? 0) + changed;
    }
  }
  return counts;
}
