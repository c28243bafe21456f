import { type CloudDatabase, hasCloudDatabase, openCloudDatabase } from './database.ts';
import { enrolHostDevice } from './devices.ts';
import type { ServiceContext } from './http/answer-request.ts';
import { listen, type Listener } from './http/listener.ts';
import type { Enrolment } from './provisioning-file.ts';
import { EVERY_INTERFACE } from './service-address.ts';
import { ensureShop, findShop, readShop } from './shop.ts';

const ENROLMENT_CHECK_MS = 2000;
const HTTPS_PORT = 443;

export interface EmbeddedData {
  folder: string;
  /** The shop that this computer already belongs to. Without one, the service creates a shop if it has none. */
  shopId?: string | undefined;
}

interface EmbeddedService {
  /** For the computer that runs the service. Its loopback address and token are new at every start. */
  enrolment: Enrolment;
  close(): Promise<void>;
}

/** Runs the service inside the application, creating its shop the first time. */
export async function startEmbeddedService(
  data: EmbeddedData,
  computerName: string,
  reportFailure: ServiceContext['reportFailure'],
): Promise<EmbeddedService> {
  const database = openShopsDatabase(data);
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

/** A shop made in place of a lost one would have no users, and offer anyone "Create Administrator" over the data. */
function openShopsDatabase({ folder, shopId }: EmbeddedData): CloudDatabase {
  if (shopId === undefined) {
    return openCloudDatabase(folder);
  }
  const database = hasCloudDatabase(folder) ? openCloudDatabase(folder) : undefined;
  if (!database || findShop(database)?.id !== shopId) {
    database?.close();
    throw new Error(`This shop's users and computers are missing from ${folder}.`);
  }
  return database;
}

/** Opens the service to the network as soon as the operator, from another process, has enrolled a second computer. */
function listenOnceEnrolled(context: ServiceContext): () => Promise<void> {
  let opening: Promise<Listener | undefined> | undefined;
  let hasFailed = false;

  function check(): void {
    const url = URL.parse(readShop(context.database).serviceUrl ?? '');
    if (!opening && url?.protocol === 'https:') {
      opening = open(Number(url.port || HTTPS_PORT));
    }
  }

  /** Another program may hold the port for a while, so it is tried until it is free. */
  async function open(port: number): Promise<Listener | undefined> {
    try {
      const listener = await listen(context, EVERY_INTERFACE, port);
      clearInterval(timer);
      return listener;
    } catch (failure) {
      if (!hasFailed) {
        context.reportFailure(failure);
      }
      hasFailed = true;
      opening = undefined;
      return undefined;
    }
  }

  const timer = setInterval(check, ENROLMENT_CHECK_MS);
  check();
  return async () => {
    clearInterval(timer);
    await (await opening)?.close();
  };
}
