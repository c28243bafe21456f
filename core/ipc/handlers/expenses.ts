/*
 * Answers requests about expenses, which are booked at the Main / Host through `dataRoute`. An
 * Additional System may also hold older expenses in its own database; `unbookedExpenses` finds
 * them, and both `list` and `cancel` depend on it.
 */
import type { ExpenseFilter, ExpenseRow } from '#common/expenses/expense';
import { chooseExpenseAttachment } from '#core/expense/expense-attachment';
import { ExpenseService } from '#core/expense/expense-service';
import { requiredText } from '#core/repositories/field-rules';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { recordOrAbsent, textOr } from '../argument-checks.ts';
import { afterLocalChange } from '../follow-ups.ts';
import { HandlerRegistry } from '../handler-registry.ts';
import { refuseOnAdditionalSystem } from '../host-only.ts';

export function registerExpenseIpcHandlers(): void {
  const shop = ShopInfrastructureManager.getInstance();

  HandlerRegistry.getInstance().handleGroup('expenses', {
    async list(input) {
      const filter = recordOrAbsent(input);
      const booked = await shop.dataRoute('expenses', 'list', { filter });
      // Expenses that are not in the books come first, so they stand above the booked ones.
      return [...(await unbookedExpenses(filter)), ...booked];
    },
    summary: (start, end) => shop.dataRoute('expenses', 'summary', { start: Number(start), end: Number(end) }),
    save: (value) => afterLocalChange(shop.dataRoute('expenses', 'save', { value })),
    async cancel(id, userId, reason) {
      const request = {
        id: requiredText(id, 'Expense ID'),
        userId: textOr(userId, null),
        reason: textOr(reason, null),
      };
      // Asked without a filter, so that an unbooked expense is found whatever its period or
      // status. The Main / Host does not hold such an ID, so it has to be cancelled in this
      // computer's own database. On a Main / Host the list is empty and the route is used.
      if ((await unbookedExpenses()).some((expense) => expense.id === request.id)) {
        return ExpenseService.getInstance().cancel(request.id, request.userId, request.reason);
      }
      return afterLocalChange(shop.dataRoute('expenses', 'cancel', request));
    },
    chooseAttachment() {
      refuseOnAdditionalSystem('Save the expense without its receipt, or enter it at the Main / Host.');
      return chooseExpenseAttachment();
    },
  });
}

/**
 * What an Additional System's own database holds and the Main / Host does not: earlier builds kept expenses where they
 * were entered. One that is still active has yet to be dealt with, so it is listed in every period.
 */
async function unbookedExpenses(filter: ExpenseFilter = {}): Promise<ExpenseRow[]> {
  const shop = ShopInfrastructureManager.getInstance();
  if (!shop.isAdditionalSystem()) {
    return [];
  }
  const own = ExpenseService.getInstance();
  const ofPeriod = new Set(own.list(filter).map(({ id }) => id));
  // Repeats the search without the period. For a filter on March, an active expense from January
  // stays in, while a cancelled one from January drops out.
  const stored = own
    .list({ search: filter.search, status: filter.status })
    .filter(({ id, status }) => status === 'ACTIVE' || ofPeriod.has(id));
  // The Main / Host answers with those of the IDs it already holds; the rest are marked as not in
  // the books.
  const booked = new Set(await shop.dataRoute('expenses', 'stored-ids', { ids: stored.map(({ id }) => id) }));
  return stored.filter(({ id }) => !booked.has(id)).map((expense) => ({ ...expense, notInBooks: true }));
}
