import type { SyncStatus } from '#common/sync/sync-status';

/** A change that the cloud rejected has left the queue without being uploaded. */
function notUploaded({ pendingChanges, failedChanges }: SyncStatus): number {
  return pendingChanges + failedChanges;
}

interface SyncOutcome {
  message: string;
  isWarning: boolean;
}

/** What to tell the user who asked for a sync at `askedAt`, from the status before and after it. */
export function syncOutcome(before: SyncStatus, after: SyncStatus, askedAt: number): SyncOutcome {
  if (after.running) {
    return { message: 'A cloud sync is already running.', isWarning: false };
  }
  if (after.cloud !== 'ONLINE') {
    return { message: failureOf(after, askedAt), isWarning: true };
  }
  const uploaded = notUploaded(before) - notUploaded(after);
  const { failedChanges, unappliedChanges, progress } = after;
  const message = [
    'Cloud sync completed.',
    uploaded > 0 ? ` ${uploaded} queued change(s) uploaded.` : '',
    progress.downloaded > 0 ? ` ${progress.downloaded} cloud change(s) downloaded.` : '',
    failedChanges > 0 ? ` ${failedChanges} change(s) could not be uploaded.` : '',
    unappliedChanges.count > 0 ? ` ${unappliedChanges.count} cloud change(s) could not be applied.` : '',
  ].join('');
  return { message, isWarning: failedChanges + unappliedChanges.count > 0 };
}

function failureOf({ unreachable, lastError, lastPushAt }: SyncStatus, askedAt: number): string {
  return [
    unreachable ? 'Cloud unavailable.' : 'Cloud sync did not finish.',
    'Your local data is safe.',
    (lastPushAt ?? 0) >= askedAt && 'Upload completed, but download did not finish.',
    !unreachable && lastError,
  ]
    .filter(Boolean)
    .join(' ');
}
