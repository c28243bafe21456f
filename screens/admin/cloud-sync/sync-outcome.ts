import type { SyncStatus } from '#common/sync/sync-status';

/** A change that the cloud rejected has left the queue without being uploaded. */
function notUploaded({ pendingChanges, failedChanges }: SyncStatus): number {
  return pendingChanges + failedChanges;
}

/** What to tell the user who asked for a sync at `askedAt`, from the status before and after it. */
export function syncOutcome(before: SyncStatus, after: SyncStatus, askedAt: number): string {
  if (after.running) {
    return 'A cloud sync is already running.';
  }
  if (after.cloud !== 'ONLINE') {
    const hasPushed = (after.lastPushAt ?? 0) >= askedAt;
    return `Cloud unavailable. Your local data is safe.${hasPushed ? ' Upload completed, but download did not finish.' : ''}`;
  }
  const uploaded = notUploaded(before) - notUploaded(after);
  const { downloaded } = after.progress;
  return [
    'Cloud sync completed.',
    uploaded > 0 ? ` ${uploaded} queued change(s) uploaded.` : '',
    downloaded > 0 ? ` ${downloaded} cloud change(s) downloaded.` : '',
  ].join('');
}
