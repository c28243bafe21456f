import type { Database } from 'better-sqlite3';

/**
 * One step forward of the schema. `up` runs inside the runner's transaction, so it never opens a transaction and
 * never sets a pragma. A migration that has shipped is never changed: shops have already run it.
 */
export interface Migration {
  readonly version: number;
  readonly name: string;
  up(database: Database): void;
}
