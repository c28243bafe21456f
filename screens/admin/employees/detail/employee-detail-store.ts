import { inject, Injectable, signal } from '@angular/core';
import { localMonth } from '#common/local-date';
import type { AttendanceDay, LeaveEntry } from '#common/staff/attendance';
import type { Employee } from '#common/staff/employee';
import type { EmployeeFinance, PayrollPreview } from '#common/staff/payroll';
import { Busy } from '#screens/shared/state/busy';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { OperationFeedback } from '../../parts/operation-feedback';
import { employeeApi } from '../employee-api';

export type EmployeeTab = 'OVERVIEW' | 'ATTENDANCE' | 'LEAVE' | 'SALARY' | 'FINANCE';

interface TabData {
  /** The month of `attendance` and `payroll`. */
  month?: string;
  attendance?: AttendanceDay[];
  leaves?: LeaveEntry[];
  finance?: EmployeeFinance;
  payroll?: PayrollPreview;
}

/** The employee of the detail view, and what the tabs have loaded for that employee. */
@Injectable()
export class EmployeeDetailStore {
  private readonly feedback = inject(OperationFeedback);
  private readonly loading = new LatestRequest();
  private readonly writing = new Busy();
  private readonly loaded = signal<TabData>({});

  readonly employee = signal<Employee | null>(null);
  readonly tab = signal<EmployeeTab>('OVERVIEW');
  readonly month = signal(localMonth());
  readonly data = this.loaded.asReadonly();
  readonly pending = this.loading.pending;
  /** From the press of a tab's button until its reload has ended. */
  readonly busy = this.writing.active;

  open(employee: Employee): void {
    this.loading.cancel();
    this.loaded.set({});
    this.employee.set(employee);
    this.tab.set('OVERVIEW');
  }

  setTab(tab: EmployeeTab): Promise<void> {
    this.tab.set(tab);
    return this.reload();
  }

  /** A month field is empty while it is half typed. */
  async changeMonth(month: string): Promise<void> {
    if (month) {
      this.month.set(month);
      await this.reload();
    }
  }

  async reload(): Promise<void> {
    const employee = this.employee();
    if (!employee) {
      return;
    }
    const month = this.month();
    const hold = (data: TabData) => this.loaded.update((held) => ({ ...stillValid(held, month), ...data }));
    this.feedback.error.set('');
    await this.loading.run(
      () => fetchTab(this.tab(), employee.id, month),
      hold,
      (failure) => {
        hold({});
        this.feedback.report(failure);
      },
    );
  }

  /** Stores something for the employee shown, then loads the tab again. */
  async write(request: (employeeId: string) => Promise<unknown>): Promise<void> {
    const employee = this.employee();
    await this.writing.run(async () => {
      if (employee && (await this.feedback.perform(() => request(employee.id)))) {
        await this.reload();
      }
    });
  }
}

/** The days and the pay of one month must never pass for those of another, even when a load fails. */
function stillValid(held: TabData, month: string): TabData {
  return held.month === month ? held : { month, leaves: held.leaves, finance: held.finance };
}

async function fetchTab(tab: EmployeeTab, employeeId: string, month: string): Promise<TabData> {
  const api = employeeApi();
  switch (tab) {
    case 'OVERVIEW':
      return {};
    case 'ATTENDANCE':
      return { attendance: await api.attendance({ employeeId, month }) };
    case 'LEAVE':
      return { leaves: await api.leaves(employeeId) };
    case 'SALARY':
      return { finance: await api.finance(employeeId), payroll: await api.payrollPreview({ employeeId, month }) };
    case 'FINANCE':
      return { finance: await api.finance(employeeId) };
  }
}
