import { hostname } from 'node:os';
import { parentPort, workerData } from 'node:worker_threads';
import { startEmbeddedService } from '#cloud/embedded-service';
import { messageOf } from '#common/failure-text';
import type { WorkerMessage } from './cloud-thread.ts';

// The entry of the embedded cloud service's thread. Any message from the application tells it to stop.

function tell(message: WorkerMessage): void {
  parentPort?.postMessage(message);
}

function reportFailure(failure: unknown): void {
  tell({ failure: messageOf(failure) });
}

try {
  const service = await startEmbeddedService(workerData, hostname(), reportFailure);
  parentPort?.once('message', () => void service.close());
  tell({ enrolment: service.enrolment });
} catch (failure) {
  // A database error would lose its message on the way to the other thread.
  throw new Error(messageOf(failure), { cause: failure });
}
