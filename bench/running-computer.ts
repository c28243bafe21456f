import path from 'node:path';
import Sqlite, { type Database } from 'better-sqlite3';
import { userDataFolder } from '#core/platform/platform';
import { Computer } from '#tests/support/computer';
import { untilSettled } from '#tests/support/network';

/** Runs the work against the whole application, as real processes. A browser can open `computer.address`. */
export async function withComputer<Result>(
  folder: string,
  work: (computer: Computer) => Promise<Result>,
  settings: NodeJS.ProcessEnv = {},
): Promise<Result> {
  const computer = new Computer(settings, folder);
  try {
    await untilSettled(await computer.start());
    return await work(computer);
  } finally {
    await computer.stop();
  }
}

/** Looks into the database of a shop that does not run in this process. */
export function readShop<Result>(folder: string, read: (database: Database) => Result): Result {
  const database = new Sqlite(path.join(userDataFolder(folder, 'LIVE'), 'database', 'ormida.db'));
  try {
    return read(database);
  } finally {
    database.close();
  }
}
