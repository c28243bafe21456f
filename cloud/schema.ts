/**
 * Holds the SQL that builds the service's tables, as steps in one exported list. The first step
 * creates the accounts: the shop, whose primary key accepts no value but 1 and so allows a single
 * row, then the computers, the users and what belongs to a user. Where SQLite enforces foreign
 * keys, deleting a user also deletes its login commands and recovery code. The second step adds
 * the log that a push appends to and a pull reads.
 */
const ACCOUNTS = `
  CREATE TABLE shop (
    singleton INTEGER PRIMARY KEY CHECK (singleton = 1),
    id TEXT NOT NULL,
    code TEXT NOT NULL,
    name TEXT NOT NULL,
    config_id TEXT NOT NULL,
    project_id TEXT NOT NULL,
    certificate TEXT NOT NULL,
    private_key TEXT NOT NULL,
    service_url TEXT,
    has_had_user INTEGER NOT NULL DEFAULT 0
  );

  CREATE TABLE devices (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    token_hash TEXT NOT NULL UNIQUE,
    hosts_service INTEGER NOT NULL DEFAULT 0,
    enrolled_at INTEGER NOT NULL
  );

  CREATE TABLE users (
    id TEXT PRIMARY KEY,
    device_id TEXT REFERENCES devices (id), -- null for the first administrator, who is no computer's employee
    employee_code TEXT,
    name TEXT NOT NULL,
    role_code TEXT NOT NULL,
    role_name TEXT NOT NULL,
    access_status TEXT NOT NULL,
    pin_status TEXT NOT NULL,
    permissions_json TEXT NOT NULL,
    pin_salt TEXT,
    pin_hash TEXT,
    pushed_pin_hash TEXT,
    failures INTEGER NOT NULL DEFAULT 0,
    locked_until INTEGER NOT NULL DEFAULT 0
  );

  CREATE TABLE login_commands (
    sequence INTEGER PRIMARY KEY,
    id TEXT NOT NULL UNIQUE,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    action TEXT NOT NULL,
    status TEXT NOT NULL DEFAULT 'PENDING',
    error TEXT,
    created_at INTEGER NOT NULL
  );
  CREATE INDEX login_commands_by_user ON login_commands (user_id, status);

  CREATE TABLE recovery_codes (
    user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
    code_salt TEXT, -- null while the code has been asked for but not issued
    code_hash TEXT,
    attempts_left INTEGER NOT NULL DEFAULT 0,
    expires_at INTEGER NOT NULL DEFAULT 0
  );
`;

/**
 * An insert leaves out `sequence`, so SQLite assigns one above the highest present, and an emptied
 * log starts again at 1. When a row logged as event 4 is logged again as event 9, event 4 gets
 * superseded_at 9, and a round that ends at 7 still serves it.
 */
const BUSINESS_SYNC = `
  CREATE TABLE sync_events (
    sequence INTEGER PRIMARY KEY,
    id TEXT NOT NULL UNIQUE, -- that of the outbox entry it was pushed as
    source TEXT NOT NULL,
    table_name TEXT NOT NULL,
    entity_id TEXT NOT NULL,
    operation TEXT NOT NULL,
    deleted INTEGER NOT NULL,
    version INTEGER NOT NULL,
    write_count INTEGER NOT NULL,
    superseded_at INTEGER, -- the sequence of the row's next event; null for its latest
    data_json TEXT
  );
  CREATE INDEX sync_events_latest ON sync_events (table_name, entity_id) WHERE superseded_at IS NULL;
  CREATE INDEX sync_events_by_table ON sync_events (table_name, deleted, sequence);
`;

/** Applied in order and counted in `user_version`. Append a step; never change one that has shipped. */
export const SCHEMA_STEPS: readonly string[] = [ACCOUNTS, BUSINESS_SYNC];
