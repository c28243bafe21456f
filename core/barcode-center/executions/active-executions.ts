import { queryOne } from '#core/database/connection';
import { withoutDatabaseChange } from '#core/database/safety-copy';

export const ALREADY_PRINTING = 'Some selected labels are already being printed.';
const PRINTING =
  'This computer is printing labels: let them finish, or pause them in the Barcode Center, and then try again.';

/** The executions that this process is working on. A running row that is not among them was cut short. */
export class ActiveExecutions {
  private readonly ids = new Map<string, symbol>();

  has(id: string): boolean {
    return this.ids.has(id);
  }

  /** The work starts at once, and the execution counts as active until it ends. */
  async whileActive<Result>(id: string, work: () => Promise<Result>): Promise<Result> {
    const turn = Symbol(id);
    this.ids.set(id, turn);
    try {
      return await withoutDatabaseChange(PRINTING, work);
    } finally {
      // A run that failed at once can be resumed before this point is reached.
      if (this.ids.get(id) === turn) {
        this.ids.delete(id);
      }
    }
  }

  /** A job that waits for its batch still reads "PENDING"; taking it again would print its barcode twice. */
  assertNoneHolds(jobIds: readonly string[]): void {
    const held = queryOne(
      `SELECT 1
       FROM barcode_print_executions execution, json_each(execution.job_ids_json) listed
       WHERE execution.id IN (SELECT value FROM json_each(@executionIds))
         AND execution.status IN ('RUNNING', 'PAUSE_REQUESTED', 'CANCEL_REQUESTED')
         AND listed.value IN (SELECT value FROM json_each(@jobIds))`,
      { executionIds: JSON.stringify([...this.ids.keys()]), jobIds: JSON.stringify(jobIds) },
    );
    if (held) {
      throw new Error(ALREADY_PRINTING);
    }
  }
}
