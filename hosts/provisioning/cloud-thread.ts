import { extname } from 'node:path';
import { Worker } from 'node:worker_threads';
import type { EmbeddedData } from '#cloud/embedded-service';
import type { Enrolment } from '#cloud/provisioning-file';
import { log } from '#core/logging/log';
import { InstallationIdentityStore } from '#core/platform/installation-identity-store';

const STOP_GRACE_MS = 3000;

/** The worker lies beside this code: as a source file beside the sources, as a bundle beside the bundle. */
const WORKER_URL = new URL(`./cloud-worker${extname(import.meta.filename)}`, import.meta.url);

export type WorkerMessage = { enrolment: Enrolment } | { failure: string };

export interface CloudThread {
  enrolment: Enrolment;
  stop(): Promise<void>;
}

/** On a thread of its own, the service's PIN hashing and disk writes never hold up the till. */
export async function startCloudThread(data: EmbeddedData): Promise<CloudThread> {
  const worker = new Worker(WORKER_URL, { workerData: data });
  const exited = new Promise((resolve) => worker.once('exit', resolve)).then(() =>
    InstallationIdentityStore.getInstance().noteEmbeddedServiceEnded(),
  );
  const enrolment = await new Promise<Enrolment>((resolve, reject) => {
    worker.on('message', (message: WorkerMessage) => {
      if ('enrolment' in message) {
        resolve(message.enrolment);
      } else {
        log.error('[CloudService] The embedded cloud service reported a failure.', message.failure);
      }
    });
    worker.on('error', (failure: Error) => {
      log.error('[CloudService] The embedded cloud service has stopped.', failure);
      void exited.then(() => reject(failure), reject);
    });
  });
  return {
    enrolment,
    async stop() {
      worker.postMessage('stop');
      const deadline = setTimeout(() => void worker.terminate(), STOP_GRACE_MS);
      await exited;
      clearTimeout(deadline);
    },
  };
}
