import { sum } from '#common/plain-values';
import { joinTransaction, queryAll, queryValue } from '#core/database/connection';
import { readSyncState, writeSyncState } from '#core/database/sync-state';

const SLICE_ROWS = 200;

/** The row ids above `after`, up to `through`. */
export interface RowRange {
  table: string;
  after: number;
  through: number;
}

/**
 * Work on every row of a large shop at once would hold the till for seconds. The rows that await it are noted as a range
 * of each table instead, under a key of `sync_state`, and worked off a slice at a time.
 */
export class RowBacklog {
  private readonly key: string;
  private readonly tables: string[];

  constructor(key: string, tables: string[]) {
    this.key = key;
    this.tables = tables;
  }

  /** Takes in the rows that the tables hold now. */
  fill(): void {
    const lastRowOf = (table: string) => queryValue<number>(`SELECT MAX(rowid) FROM ${table}`) ?? 0;
    this.write(this.tables.map((table) => ({ table, after: 0, through: lastRowOf(table) })));
  }

  /** At most this many rows are left: those that were deleted are counted too. */
  size(): number {
    return sum(this.read(), ({ after, through }) => through - after);
  }

  /** Commits the work together with the backlog's new beginning. Answers the slice's rows: none once it is empty. */
  workOffSlice(work: (range: RowRange) => void): number {
    const backlog = this.read();
    if (backlog.length === 0) {
      return 0;
    }
    return joinTransaction(() => {
      let taken = 0;
      for (const range of backlog) {
        if (taken < SLICE_ROWS) {
          const rowIds = firstRowIds(range, SLICE_ROWS - taken);
          taken += rowIds.length;
          const through = (taken === SLICE_ROWS ? rowIds.at(-1) : undefined) ?? range.through;
          work({ ...range, through });
          range.after = through;
        }
      }
      this.write(backlog);
      return taken;
    });
  }

  private read(): RowRange[] {
    const backlog: RowRange[] = JSON.parse(readSyncState(this.key) || '[]');
    return backlog.filter(({ table }) => this.tables.includes(table));
  }

  private write(backlog: RowRange[]): void {
    writeSyncState(this.key, JSON.stringify(backlog.filter(({ after, through }) => after < through)));
  }
}

function firstRowIds({ table, after, through }: RowRange, most: number): number[] {
  const sql = `SELECT rowid AS rowId FROM ${table} WHERE rowid > ? AND rowid <= ? ORDER BY rowid LIMIT ?`;
  return queryAll<{ rowId: number }>(sql, [after, through, most]).map(({ rowId }) => rowId);
}
