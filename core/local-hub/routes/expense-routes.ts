/*
 * Passes expense actions to the expense service, converting the members of routed bodies on the
 * way. Reads fall back on an empty filter or an empty ID list, while a save hands over its `value`
 * as it came.
 */
import type { ExpenseFilter, ExpenseInput } from '#common/expenses/expense';
import { ExpenseService } from '#core/expense/expense-service';
import { list, onlyText, optionalObject, text } from './member-readers.ts';
import { action, type ById, valueAction } from './route-action.ts';

/**
 * For a routed body, `onlyText` puts null in `userId` or `reason` when the member is missing or is
 * not a string.
 */
interface Cancellation extends ById {
  userId: string | null;
  reason: string | null;
}

const expenses = () => ExpenseService.getInstance();

export const EXPENSE_ROUTES = {
  list: action(({ filter }: { filter?: ExpenseFilter }) => expenses().list(filter), {
    reads: { filter: optionalObject },
  }),
  summary: action(({ start, end }: { start: number; end: number }) => expenses().summary(start, end), {
    reads: { start: Number, end: Number },
  }),
  'stored-ids': action(({ ids }: { ids: string[] }) => expenses().storedIds(ids), { reads: { ids: list } }),
  save: valueAction((value: ExpenseInput) => expenses().save(value)),
  cancel: action(({ id, userId, reason }: Cancellation) => expenses().cancel(id, userId, reason), {
    reads: { id: text, userId: onlyText, reason: onlyText },
  }),
};
