import { computed, inject, Injectable, signal } from '@angular/core';
import type { Master } from '#common/catalogue/master';
import type { ExpenseRow, ExpenseStatus, ExpenseSummary } from '#common/expenses/expense';
import { AccessService } from '#screens/shared/access/access-service';
import { requireGroup } from '#screens/shared/clients/desktop-bridge';
import { MasterClient } from '#screens/shared/clients/master-client';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { Busy } from '#screens/shared/state/busy';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import { saveOverPresent } from '#screens/shared/state/record-conflict';
import { valuesOf } from '../parts/draft';
import { OperationFeedback } from '../parts/operation-feedback';
import { ExpenseDraft } from './expense-draft';

const MOST_TYPES = 500;

function expensesApi() {
  return requireGroup('expenses', 'Expenses are available only in the Ormida desktop application.');
}

/** A new expense is stored already when the answer to the first save was lost. */
async function presentExpense({ id, saved }: ExpenseDraft): Promise<ExpenseRow | undefined> {
  const found = await expensesApi().list(saved ? { search: saved.expense_number } : currentMonth());
  return found.find((expense) => expense.id === id);
}

function currentMonth(): { start: number; end: number } {
  const now = new Date();
  const firstOf = (month: number) => new Date(now.getFullYear(), month, 1).getTime();
  return { start: firstOf(now.getMonth()), end: firstOf(now.getMonth() + 1) };
}

/** The expenses of the current month, or those that a search finds, and the one being entered. */
@Injectable()
export class ExpensesStore {
  private readonly access = inject(AccessService);
  private readonly boxes = inject(MessageBoxes);
  private readonly masters = inject(MasterClient);
  private readonly loading = new LatestRequest();

  readonly feedback = new OperationFeedback();
  readonly saving = new Busy();
  readonly mode = signal<'LIST' | 'FORM'>('LIST');
  readonly rows = signal<ExpenseRow[]>([]);
  /** Null until the month has been answered once. */
  readonly summary = signal<ExpenseSummary | null>(null);
  readonly types = signal<Master[]>([]);
  readonly search = signal('');
  readonly status = signal<'ALL' | ExpenseStatus>('ALL');
  readonly draft = signal(new ExpenseDraft());
  readonly canWrite = computed(() => this.access.canFeature('screen.expenses.list', 'EXPENSES', true));

  readonly hasUnbooked = computed(() => this.rows().some((row) => row.notInBooks && row.status === 'ACTIVE'));

  readonly canSave = computed(() => {
    const { expenseTypeName, amount, expenseDate } = valuesOf(this.draft().fields);
    return this.canWrite() && expenseTypeName !== '' && (amount ?? 0) > 0 && expenseDate !== '';
  });

  constructor() {
    readOnceConnected(this.loading.failed, () => this.open());
  }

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

  /**
   * The cards cover the whole month, whatever the search and the status filter let through. A search finds the
   * expenses of every month: nothing else leads to an earlier one that has to be put right.
   */
  reload(): Promise<void> {
    const { start, end } = currentMonth();
    const search = this.search().trim();
    const filter = { search, status: this.status(), ...(search === '' && { start, end }) };
    this.feedback.error.set('');
    return this.loading.run(
      async () => ({
        rows: await expensesApi().list(filter),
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
    const draft = new ExpenseDraft(row);
    this.draft.set(draft);
    this.mode.set('FORM');
    this.feedback.clear();
    if (row) {
      void this.showPresent(draft);
    }
  }

  /** Reads the list again: a save whose answer was lost may have changed it. */
  closeForm(): void {
    this.mode.set('LIST');
    void this.reload();
  }

  isUnsaved(): boolean {
    return this.mode() === 'FORM' && this.draft().isChanged();
  }

  chooseType(id: string): void {
    const { expenseTypeMasterId, expenseTypeName } = this.draft().fields;
    expenseTypeMasterId.set(id);
    expenseTypeName.set(this.types().find((type) => type.id === id)?.name ?? '');
  }

  async chooseAttachment(): Promise<void> {
    await this.feedback.perform(async () => {
      const path = await expensesApi().chooseAttachment();
      if (path) {
        this.draft().fields.attachmentPath.set(path);
      }
    });
  }

  async save(): Promise<void> {
    if (!this.canSave()) {
      return;
    }
    const draft = this.draft();
    await this.saving.run(() =>
      this.feedback.perform(async () => {
        await saveOverPresent(async () => expensesApi().save(draft.toInput(await presentExpense(draft))));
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

  /** The list may have stood open for hours. Without an answer the form keeps what was listed. */
  private async showPresent(draft: ExpenseDraft): Promise<void> {
    const stored = await presentExpense(draft).catch(() => undefined);
    if (stored) {
      draft.showPresent(stored);
    }
  }
}
