/*
 * Runs the cloud service from a folder: the port is checked, the database opened, a shop ensured
 * and the listener started, and the returned text says where it serves.
 */
import { openCloudDatabase } from '../database.ts';
import { listen } from '../http/listener.ts';
import { DEFAULT_SERVICE_PORT, EVERY_INTERFACE } from '../service-address.ts';
import { ensureShop, readShop } from '../shop.ts';

const HIGHEST_PORT = 65535;

interface ServeOptions {
  host?: string;
  port?: string;
  'shop-name'?: string;
}

export async function serve(folder: string, options: ServeOptions): Promise<string> {
  const port = Number(options.port ?? DEFAULT_SERVICE_PORT);
  // Number() turns text such as '80a' into NaN, which the integer test refuses before the database
  // is opened.
  if (!Number.isInteger(port) || port < 0 || port > HIGHEST_PORT) {
    throw new Error(`The port must be a whole number up to ${HIGHEST_PORT}.`);
  }
  const database = openCloudDatabase(folder);
  // A blank name becomes undefined, so that the default of ensureShop applies.
  ensureShop(database, options['shop-name']?.trim() || undefined);
  const reportFailure = (failure: unknown) => console.error('A request failed.', failure);
  const listener = await listen({ database, reportFailure }, options.host ?? EVERY_INTERFACE, port);

  // The database closes after the listener, whose requests use it.
  const stop = () => void listener.close().then(() => database.close());
  process.once('SIGINT', stop).once('SIGTERM', stop);
  return `Serving ${readShop(database).name} from ${folder} at ${listener.url}`;
}
