import { computed, inject, Injectable, signal } from '@angular/core';
import type { Master } from '#common/catalogue/master';
import type { ExpenseInput, ExpenseRow, ExpenseStatus, ExpenseSummary } from '#common/expenses/expense';
import { localDate, localNoon } from '#common/local-date';
import { AccessService } from '#screens/shared/access/access-service';
import { requireGroup } from '#screens/shared/clients/desktop-bridge';
import { MasterClient } from '#screens/shared/clients/master-client';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { Busy } from '#screens/shared/state/busy';
import { isChanged, withChanges, withoutSent } from '#screens/shared/state/changes';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { saveOverPresent } from '#screens/shared/state/record-conflict';
import { draftOf, valuesOf } from '../parts/draft';
import { OperationFeedback } from '../parts/operation-feedback';

const MOST_TYPES = 500;

function expensesApi() {
  return requireGroup('expenses', 'Expenses are available only in the Ormida desktop application.');
}

function formValues(row?: ExpenseRow) {
  const amount: number | null = row?.amount ?? 0;
  return {
    amount,
    expenseTypeMasterId: row?.expense_type_master_id ?? '',
    expenseTypeName: row?.expense_type_name ?? '',
    paymentMode: row?.payment_mode ?? 'CASH',
    expenseDate: localDate(row?.expense_date),
    notes: row?.notes ?? '',
    referenceNumber: row?.reference_number ?? '',
    attachmentPath: row?.attachment_path ?? '',
  };
}

type ExpenseValues = ReturnType<typeof formValues>;

/** Only what was changed here, over the expense as it is now. */
function expenseInput(typed: ExpenseValues, opened: Partial<ExpenseValues>, present?: ExpenseRow): ExpenseInput {
  const { amount, expenseDate, ...values } = present ? withChanges(formValues(present), opened, typed) : typed;
  return { ...values, expectedVersion: present?.version, amount: amount ?? 0, expenseDate: localNoon(expenseDate) };
}

async function presentExpense({ id, expense_number }: ExpenseRow): Promise<ExpenseRow> {
  const found = await expensesApi().list({ search: expense_number });
  return found.find((expense) => expense.id === id) ?? Promise.reject(new Error('Expense not found.'));
}

/** A new expense is stored already when the answer to the first save was lost. */
async function repeatedExpense(newId: string): Promise<ExpenseRow | undefined> {
  const found = await expensesApi().list(currentMonth());
  return found.find((expense) => expense.id === newId);
}

function currentMonth(): { start: number; end: number } {
  const now = new Date();
  const firstOf = (month: number) => new Date(now.getFullYear(), month, 1).getTime();
  return { start: firstOf(now.getMonth()), end: firstOf(now.getMonth() + 1) };
}

/** The expenses of the current month, and the one being entered. */
@Injectable()
export class ExpensesStore {
  private readonly access = inject(AccessService);
  private readonly boxes = inject(MessageBoxes);
  private readonly masters = inject(MasterClient);
  private readonly loading = new LatestRequest();
  private edited?: ExpenseRow;
  private opened: Partial<ExpenseValues> = formValues();
  /** Tells the core that a save repeats one whose answer was lost. */
  private newId = '';

  readonly feedback = new OperationFeedback();
  readonly saving = new Busy();
  readonly mode = signal<'LIST' | 'FORM'>('LIST');
  readonly rows = signal<ExpenseRow[]>([]);
  /** Null until the month has been answered once. */
  readonly summary = signal<ExpenseSummary | null>(null);
  readonly types = signal<Master[]>([]);
  readonly search = signal('');
  readonly status = signal<'ALL' | ExpenseStatus>('ALL');
  readonly draft = signal(draftOf(formValues()));
  readonly canWrite = computed(() => this.access.canFeature('screen.expenses.list', 'EXPENSES', true));

  readonly hasUnbooked = computed(() => this.rows().some((row) => row.notInBooks && row.status === 'ACTIVE'));

  readonly canSave = computed(() => {
    const { expenseTypeName, amount, expenseDate } = valuesOf(this.draft());
    return this.canWrite() && expenseTypeName !== '' && (amount ?? 0) > 0 && expenseDate !== '';
  });

  async open(): Promise<void> {
    await this.reload();
    if (!this.feedback.error()) {
      await this.feedback.perform(async () => {
        this.types.set(
          await this.masters.search({ masterType: 'EXPENSE_TYPE', includeInactive: false, limit: MOST_TYPES }),
        );
      });
    }
  }

  /** The cards cover the whole month, whatever the search and the status filter let through. */
  reload(): Promise<void> {
    const { start, end } = currentMonth();
    this.feedback.error.set('');
    return this.loading.run(
      async () => ({
        rows: await expensesApi().list({ search: this.search(), start, end, status: this.status() }),
        summary: await expensesApi().summary(start, end),
      }),
      ({ rows, summary }) => {
        this.rows.set(rows);
        this.summary.set(summary);
      },
      (failure) => this.feedback.report(failure),
    );
  }

  canEdit(row: ExpenseRow): boolean {
    return this.canCancel(row) && !row.notInBooks && row.source !== 'POS_CASH_OUT' && !row.cash_movement_id;
  }

  canCancel(row: ExpenseRow): boolean {
    return this.canWrite() && row.status !== 'CANCELLED';
  }

  /** Without a row the form opens for a new expense. */
  edit(row?: ExpenseRow): void {
    const opened = formValues(row);
    this.draft.set(draftOf(opened));
    this.opened = opened;
    this.edited = row;
    this.newId = crypto.randomUUID();
    this.mode.set('FORM');
    this.feedback.clear();
  }

  /** Reads the list again: a save whose answer was lost may have changed it. */
  closeForm(): void {
    this.mode.set('LIST');
    void this.reload();
  }

  isEdit(): boolean {
    return this.edited !== undefined;
  }

  isUnsaved(): boolean {
    return this.mode() === 'FORM' && isChanged(this.opened, valuesOf(this.draft()));
  }

  chooseType(id: string): void {
    this.draft().expenseTypeMasterId.set(id);
    this.draft().expenseTypeName.set(this.types().find((type) => type.id === id)?.name ?? '');
  }

  async chooseAttachment(): Promise<void> {
    await this.feedback.perform(async () => {
      const path = await expensesApi().chooseAttachment();
      if (path) {
        this.draft().attachmentPath.set(path);
      }
    });
  }

  async save(): Promise<void> {
    if (!this.canSave()) {
      return;
    }
    const draft = this.draft();
    this.opened = withoutSent(this.opened, valuesOf(draft));
    const { edited, newId, opened } = this;
    await this.saving.run(() =>
      this.feedback.perform(async () => {
        await saveOverPresent(async () => {
          const present = await (edited ? presentExpense(edited) : repeatedExpense(newId));
          return expensesApi().save({ ...expenseInput(valuesOf(draft), opened, present), id: edited?.id, newId });
        });
        this.feedback.succeed('Expense saved.');
        if (this.draft() === draft) {
          this.mode.set('LIST');
        }
        await this.reload();
      }),
    );
  }

  async cancel(row: ExpenseRow): Promise<void> {
    const effect = row.notInBooks ? "The shop's books stay as they are." : 'Cash-session impact will be reversed.';
    const question = `Cancel ${row.expense_number}? ${effect}`;
    if (this.canCancel(row) && (await this.boxes.confirm(question, { danger: true }))) {
      await this.feedback.perform(async () => {
        await expensesApi().cancel(row.id, null, 'Cancelled from Expense module');
        await this.reload();
      });
    }
  }
}
