import type { ExpenseInput } from '#common/expenses/expense';
import { chooseExpenseAttachment } from '#core/expense/expense-attachment';
import { ExpenseService } from '#core/expense/expense-service';
import { MasterRepository } from '#core/masters/master-repository';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { asText, recordOrAbsent, requiredText, textOr } from '../argument-checks.ts';
import { afterLocalChange } from '../follow-ups.ts';
import { HandlerRegistry } from '../handler-registry.ts';

/** Expenses stay on the computer that records them. */
export function registerExpenseIpcHandlers(): void {
  const expenses = ExpenseService.getInstance();

  HandlerRegistry.getInstance().handleGroup('expenses', {
    list: (filter) => expenses.list(recordOrAbsent(filter)),
    summary: (start, end) => expenses.summary(Number(start), Number(end)),
    save: (input) => afterLocalChange(expenses.save(withLocalExpenseType(input))),
    cancel: (id, userId, reason) =>
      afterLocalChange(expenses.cancel(requiredText(id, 'Expense ID'), textOr(userId, null), textOr(reason, null))),
    chooseAttachment: chooseExpenseAttachment,
  });
}

/** An Additional System offers the Main / Host's expense types, whose ids its own database does not know. */
function withLocalExpenseType(input: ExpenseInput): ExpenseInput {
  const typeIsForeign =
    ShopInfrastructureManager.getInstance().isAdditionalSystem() &&
    !MasterRepository.getInstance().findById(asText(input?.expenseTypeMasterId));
  return typeIsForeign ? { ...input, expenseTypeMasterId: null } : input;
}
