import type { Database } from 'better-sqlite3';

/**
 * One step forward of the schema. `up` runs inside the runner's transaction, so it never opens a transaction and
 * never sets a pragma. A migration that has shipped is never changed: shops have already run it.
 */
export interface Migration {
  readonly version: number;
  readonly name: string;
  /** For the rebuild of a table that others refer to: dropping the old one would delete their rows. */
  readonly foreignKeysOff?: true;
  up(database: Database): void;
}
