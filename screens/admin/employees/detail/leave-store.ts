/*
 * Lists the leaves of the open employee, sums up those of the selected month and holds the form
 * for a new one. The data comes from EmployeeDetailStore, and `addLeave` writes through it. Once
 * the saved id turns up among the leaves, `newId` changes, and the draft that hangs on it starts
 * afresh.
 */
import { computed, inject, Injectable } from '@angular/core';
import { DAY_MS, localDate, localNoon } from '#common/local-date';
import { sum } from '#common/plain-values';
import type { LeaveEntry, LeaveInput } from '#common/staff/attendance';
import { linkedDraft, valuesOf } from '../../parts/draft';
import { employeeApi } from '../employee-api';
import { EmployeeDetailStore } from './employee-detail-store';
import { injectNewEntryId } from './new-entry-id';

type LeaveValues = Required<Pick<LeaveInput, 'fromDate' | 'toDate' | 'leaveType' | 'reason' | 'status'>>;

/** Both ends count, and a leave is never shorter than a day. */
export function leaveDays({ from_date, to_date }: LeaveEntry): number {
  // Two local noons can lie an hour more or less than whole days apart when the clocks change, so
  // the quotient is rounded. From the 3rd to the 5th is 2 days apart, plus 1 makes 3.
  const days = Math.round((localNoon(to_date) - localNoon(from_date)) / DAY_MS) + 1;
  // Dates in reverse order end here too: from the 5th to the 3rd gives -2 + 1 = -1, which becomes
  // 1.
  return days > 1 ? days : 1;
}

@Injectable()
export class LeaveStore {
  private readonly detail = inject(EmployeeDetailStore);

  readonly leaves = computed(() => this.detail.data().leaves ?? []);
  private readonly newId = injectNewEntryId(this.leaves);
  /** Empty once the leave is listed, so that nobody adds it again. */
  readonly leaveDraft = linkedDraft<LeaveValues>(this.newId, () => ({
    fromDate: localDate(),
    toDate: localDate(),
    leaveType: 'PAID',
    reason: '',
    status: 'PENDING',
  }));

  /** Of the selected month. A leave counts wholly in the month in which it starts. */
  readonly summary = computed(() => {
    const month = this.detail.month();
    // `month` has to be the leading part of `from_date`. A leave of four days that starts on the
    // last day of a month adds 4 to that month and nothing to the next.
    const taken = this.leaves().filter(
      ({ status, leave_type, from_date }) =>
        status === 'APPROVED' && leave_type === 'PAID' && from_date.startsWith(month),
    );
    const allowed = this.detail.employee()?.allowedLeavesPerMonth ?? 0;
    const used = sum(taken, leaveDays);
    // With 2 allowed and 3 used, `remaining` is 0 while `used` still tells 3.
    return { allowed, used, remaining: Math.max(0, allowed - used) };
  });

  isUnsaved(): boolean {
    const { reason, fromDate, toDate } = valuesOf(this.leaveDraft);
    // A changed leave type or status alone does not count as unsaved work.
    return reason !== '' || fromDate !== localDate() || toDate !== localDate();
  }

  addLeave(): Promise<void> {
    const leave = { ...valuesOf(this.leaveDraft), newId: this.newId() };
    return this.detail.write((employeeId) => employeeApi().saveLeave({ employeeId, ...leave }));
  }
}
