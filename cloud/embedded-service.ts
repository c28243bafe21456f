import { openCloudDatabase } from './database.ts';
import { enrolHostDevice } from './devices.ts';
import type { ServiceContext } from './http/answer-request.ts';
import { listen, type Listener } from './http/listener.ts';
import type { Enrolment } from './provisioning-file.ts';
import { EVERY_INTERFACE } from './service-address.ts';
import { ensureShop, readShop } from './shop.ts';

const ENROLMENT_CHECK_MS = 2000;
const HTTPS_PORT = 443;

interface EmbeddedService {
  /** For the computer that runs the service. Its loopback address and token are new at every start. */
  enrolment: Enrolment;
  close(): Promise<void>;
}

/** Runs the service inside the application, creating its shop the first time. */
export async function startEmbeddedService(
  folder: string,
  computerName: string,
  reportFailure: ServiceContext['reportFailure'],
): Promise<EmbeddedService> {
  const database = openCloudDatabase(folder);
  const context: ServiceContext = { database, embedded: true, reportFailure };
  ensureShop(database);
  const local = await listen(context, '127.0.0.1', 0);
  const enrolment = enrolHostDevice(database, computerName, local.url);
  const closeNetwork = listenOnceEnrolled(context);
  return {
    enrolment,
    async close() {
      await Promise.all([local.close(), closeNetwork()]);
      database.close();
    },
  };
}

/** Opens the service to the network as soon as the operator, from another process, has enrolled a second computer. */
function listenOnceEnrolled(context: ServiceContext): () => Promise<void> {
  let opening: Promise<Listener | undefined> | undefined;

  function check(): void {
    const url = URL.parse(readShop(context.database).serviceUrl ?? '');
    if (url?.protocol !== 'https:') {
      return;
    }
    clearInterval(timer);
    opening = listen(context, EVERY_INTERFACE, Number(url.port || HTTPS_PORT)).catch((failure: unknown) => {
      context.reportFailure(failure);
      return undefined;
    });
  }

  const timer = setInterval(check, ENROLMENT_CHECK_MS);
  check();
  return async () => {
    clearInterval(timer);
    await (await opening)?.close();
  };
}
