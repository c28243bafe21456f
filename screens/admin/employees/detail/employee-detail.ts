/*
 * Prepares what the template shows about one employee: a role name, an employment label and the
 * tabs that the signed-in person may view. The three are computed signals, so they follow when the
 * parent passes another employee or the permissions change. EmployeesStore has no root provider,
 * so this component works only below one that provides it, as the employees page does.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import type { Employee } from '#common/staff/employee';
import type { Option } from '#screens/shared/ui/option';
import { UI_KIT } from '#screens/shared/ui-kit';
import { employmentLabel } from '../employee-labels';
import { EmployeePermissions } from '../employee-permissions';
import { EmployeesStore } from '../employees-store';
import { AdvanceLoanTab } from './advance-loan-tab';
import { AttendanceTab } from './attendance-tab';
import { EmployeeDetailStore, type EmployeeTab } from './employee-detail-store';
import { LeaveTab } from './leave-tab';
import { OverviewTab } from './overview-tab';
import { SalaryTab } from './salary-tab';

/**
 * A tab without a `feature` passes the filter below for everyone, so the list of tabs keeps at
 * least OVERVIEW. The order here is the order in which the tabs are offered.
 */
const TABS: readonly (Option<EmployeeTab> & { feature?: string })[] = [
  { value: 'OVERVIEW', label: 'Overview' },
  { value: 'ATTENDANCE', label: 'Attendance', feature: 'feature.employees.attendance.view' },
  { value: 'LEAVE', label: 'Leave', feature: 'feature.employees.leave.view' },
  { value: 'SALARY', label: 'Salary', feature: 'feature.employees.salary.view' },
  { value: 'FINANCE', label: 'Advance / Loan', feature: 'feature.employees.finance.view' },
];

@Component({
  selector: 'app-employee-detail',
  imports: [UI_KIT, AdvanceLoanTab, AttendanceTab, LeaveTab, OverviewTab, SalaryTab],
  templateUrl: './employee-detail.html',
  styles: `
    h2 {
      font-size: var(--om-text-xl);
      overflow-wrap: anywhere;
    }
    app-tabs {
      padding-inline: var(--om-space-2);
      border-bottom: 0;
    }
  `,
  host: { class: 'om-stack' },
})
export class EmployeeDetail {
  readonly employee = input.required<Employee>();
  readonly edit = output();

  protected readonly store = inject(EmployeesStore);
  protected readonly detail = inject(EmployeeDetailStore);
  protected readonly permissions = inject(EmployeePermissions);
  protected readonly roleName = computed(() => this.store.roleName(this.employee()));
  protected readonly employment = computed(() => employmentLabel(this.employee()));
  /**
   * Whoever may view leave but none of the other features gets OVERVIEW and LEAVE.
   */
  protected readonly tabs = computed(() => TABS.filter(({ feature }) => !feature || this.permissions.canView(feature)));
}
