// The entry of a background thread.
import { parentPort } from 'node:worker_threads';
import { INTEGRITY_TASKS } from '#core/barcode-center/jobs/barcode-integrity';
import { serveJobs } from '#core/database/background-jobs';
import { BACKUP_TASKS } from '#core/database/backup-tasks';
import { BACKGROUND_READS } from '#core/local-hub/routes/background-reads';

if (parentPort) {
  serveJobs(parentPort, { ...BACKGROUND_READS, ...BACKUP_TASKS, ...INTEGRITY_TASKS });
}
