// The entry of a background thread.
import { parentPort } from 'node:worker_threads';
import { INTEGRITY_TASKS } from '#core/barcode-center/jobs/barcode-integrity';
import { serveJobs } from '#core/database/background-jobs';
import { BACKGROUND_READS } from '#core/local-hub/routes/background-reads';

if (parentPort) {
  serveJobs(parentPort, { ...BACKGROUND_READS, ...INTEGRITY_TASKS });
}
