import type { Database, Statement } from 'better-sqlite3';
import { messageOf } from '#common/failure-text';
import { systemCodeOf } from '#core/platform/file-system';

/** A list for "?" placeholders, or a record for "@name" ones. */
export type SqlParameters = readonly unknown[] | object;

const LARGEST_STATEMENT_CACHE = 2000;

const PARAMETER_REFUSALS = [
  ['SQLite3 can only bind', 'One of the values is neither a text nor a number.'],
  ['LIKE or GLOB pattern too complex', 'The search text is too long.'],
] as const;

const WRITES_ARE_REFUSED =
  'Ormida is taking a safety backup and saves nothing meanwhile. Try again when that has finished.';

// The statements belong to the connection: a restore or a location change replaces both together.
let open: { database: Database; statements: Map<string, Statement<[SqlParameters]>> } | undefined;

/** For the database manager alone, and on a background thread for the job that runs there. */
export function setConnection(database: Database | undefined): void {
  open = database && { database, statements: new Map() };
}

export function isDatabaseOpen(): boolean {
  return open !== undefined;
}

function requireOpen(): NonNullable<typeof open> {
  if (!open) {
    throw new Error('Database is not initialized. Call initialize() first.');
  }
  return open;
}

export function acceptsWrites(): boolean {
  return open !== undefined && open.database.pragma('query_only', { simple: true }) === 0;
}

/** For work that must not fail halfway. */
export function requireWritable(): void {
  requireOpen();
  if (!acceptsWrites()) {
    throw new Error(WRITES_ARE_REFUSED);
  }
}

/** Answers the function that ends the refusal. */
export function refuseWrites(): () => void {
  requireWritable();
  const database = getDatabase();
  database.pragma('query_only = ON');
  return () => void (database.open && database.pragma('query_only = OFF'));
}

/** Ask for it at each operation and never keep it. */
export function getDatabase(): Database {
  return requireOpen().database;
}

function prepared(sql: string): Statement<[SqlParameters]> {
  const { database, statements } = requireOpen();
  let statement = statements.get(sql);
  if (!statement) {
    if (statements.size >= LARGEST_STATEMENT_CACHE) {
      statements.clear();
    }
    statement = database.prepare<[SqlParameters]>(sql);
    statements.set(sql, statement);
  }
  return statement;
}

/** Runs a statement. Where SQLite refuses a parameter, which is the fault of a request, it says so in plain words. */
function run<Result>(sql: string, use: (statement: Statement<[SqlParameters]>) => Result): Result {
  const statement = prepared(sql);
  try {
    return use(statement);
  } catch (failure) {
    if (systemCodeOf(failure) === 'SQLITE_READONLY' && !acceptsWrites()) {
      throw new Error(WRITES_ARE_REFUSED, { cause: failure });
    }
    const refusal = PARAMETER_REFUSALS.find(([sign]) => messageOf(failure).startsWith(sign));
    throw refusal ? new Error(refusal[1], { cause: failure }) : failure;
  }
}

export function queryAll<Row>(sql: string, parameters: SqlParameters = []): Row[] {
  return run(sql, (statement) => statement.all(parameters)) as Row[];
}

/** For more rows than should be held at once. Nothing may be written before the last one has been read. */
export function queryEach<Row>(sql: string, parameters: SqlParameters = []): Iterable<Row> {
  return run(sql, (statement) => statement.iterate(parameters)) as Iterable<Row>;
}

export function queryOne<Row>(sql: string, parameters: SqlParameters = []): Row | undefined {
  return run(sql, (statement) => statement.get(parameters)) as Row | undefined;
}

/** The first column of the first row. */
export function queryValue<Value>(sql: string, parameters: SqlParameters = []): Value | undefined {
  const row = queryOne<Record<string, Value>>(sql, parameters);
  return row && Object.values(row)[0];
}

/** Answers the number of rows changed. */
export function execute(sql: string, parameters: SqlParameters = []): number {
  return run(sql, (statement) => statement.run(parameters)).changes;
}

/** For the rare name that must stand in SQL text. Values always travel as parameters. */
export function assertSafeIdentifier(identifier: string): string {
  if (!/^[A-Za-z_]\w*$/.test(identifier)) {
    throw new Error(`Unsafe SQL identifier: ${identifier}`);
  }
  return identifier;
}

export function insertRow(table: string, row: object): void {
  const columns = Object.keys(row).map(assertSafeIdentifier);
  const placeholders = columns.map(() => '?');
  execute(
    `INSERT INTO ${assertSafeIdentifier(table)} (${columns.join(', ')}) VALUES (${placeholders.join(', ')})`,
    Object.values(row),
  );
}

/** Answers the number of rows changed. With an expected version, only a row that still has it changes. */
export function updateRow(table: string, id: string | number, changes: object, expectedVersion?: number): number {
  const assignments = Object.keys(changes).map((column) => `${assertSafeIdentifier(column)} = ?`);
  const sql = `UPDATE ${assertSafeIdentifier(table)} SET ${assignments.join(', ')} WHERE id = ?`;
  const values = [...Object.values(changes), id];
  return expectedVersion === undefined
    ? execute(sql, values)
    : execute(`${sql} AND version = ?`, [...values, expectedVersion]);
}

/** Commits synchronous work whole or not at all. Inside an open transaction it becomes a savepoint. */
export function transaction<Result>(work: () => Result): Result {
  return getDatabase().transaction(work)();
}

/** Runs directly inside the open transaction, whose owner decides; else in a transaction of its own. */
export function joinTransaction<Result>(work: () => Result): Result {
  return getDatabase().inTransaction ? work() : transaction(work);
}
