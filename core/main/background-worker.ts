// The entry of a background thread.
import { parentPort } from 'node:worker_threads';
import { INTEGRITY_TASKS } from '#core/barcode-center/jobs/barcode-integrity';
import { serveJobs } from '#core/database/background-jobs';
import { BACKUP_TASKS } from '#core/database/backup-tasks';
import { CHECKPOINT_TASKS } from '#core/database/checkpoints';
import { BACKGROUND_READS } from '#core/local-hub/routes/background-reads';
import { DRAWING_TASKS } from '#core/receipts/raster/drawing';

// In the main thread parentPort is null, so loading this module there serves nothing.
if (parentPort) {
  // The tables merge into one, and a later table replaces an equal name, so task names must differ
  // across all of them.
  serveJobs(parentPort, {
    ...BACKGROUND_READS,
    ...BACKUP_TASKS,
    ...CHECKPOINT_TASKS,
    ...DRAWING_TASKS,
    ...INTEGRITY_TASKS,
  });
}
