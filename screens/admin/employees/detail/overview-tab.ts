/*
 * Turns an employee into two lists of labelled facts, one personal and one about the employment,
 * and shows each in a card. Both lists are computed from the inputs, so they are built again when
 * the parent passes a saved or another employee. Nothing is read or changed here.
 */
import { Component, computed, input } from '@angular/core';
import type { Employee } from '#common/staff/employee';
import { formatDay } from '#screens/shared/format/dates';
import { formatNumber, NO_VALUE } from '#screens/shared/format/numbers';
import { Card } from '#screens/shared/ui/card';
import { type Fact, FactList } from '#screens/shared/ui/fact-list';
import { shiftLabel } from '../employee-labels';

@Component({
  selector: 'app-overview-tab',
  imports: [Card, FactList],
  template: `
    <app-card heading="Personal Details"><app-fact-list [facts]="personal()" /></app-card>
    <app-card heading="Employment"><app-fact-list [facts]="employment()" /></app-card>
  `,
  styles: 'app-card:first-child { --om-column-width: 40%; }',
  host: { class: 'om-grid om-grid--2' },
})
export class OverviewTab {
  readonly employee = input.required<Employee>();
  /**
   * Passed in because the employee carries only a `roleId`, and the name has to be looked up among
   * the roles.
   */
  readonly roleName = input.required<string>();

  /**
   * Without a proof type NO_VALUE stands in front of the number, so that a number without a type
   * is still shown.
   */
  protected readonly personal = computed((): Fact[] => {
    const { name, mobile, address, proofType, proofNumber, joiningDate } = this.employee();
    return [
      { label: 'Name', value: name },
      { label: 'Mobile', value: mobile },
      { label: 'Address', value: address, wide: true },
      { label: 'Proof', value: `${proofType || NO_VALUE} ${proofNumber}` },
      { label: 'Joining Date', value: formatDay(joiningDate) },
    ];
  });

  /**
   * The record holds the expected time in minutes, so 480 is shown as 8 hours a day. A missing
   * start or end of the shift is filled in by `shiftLabel`.
   */
  protected readonly employment = computed((): Fact[] => {
    const employee = this.employee();
    return [
      { label: 'Role', value: this.roleName() },
      { label: 'Type', value: employee.employmentType },
      { label: 'Salary Method', value: employee.salaryMethod },
      { label: 'Shift', value: shiftLabel(employee) },
      { label: 'Expected Hours', value: `${formatNumber(employee.expectedDailyMinutes / 60)} hrs/day` },
      { label: 'Allowed Leave', value: `${employee.allowedLeavesPerMonth} / month` },
      { label: 'ERP Login', value: employee.erpLoginEnabled ? 'Enabled' : 'Disabled' },
    ];
  });
}
