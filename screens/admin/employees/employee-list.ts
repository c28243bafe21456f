/*
 * Supplies the list template with the employees store, the permissions and the label functions,
 * and opens an employee when a row is activated. Buttons within a row keep their own action.
 */
import { Component, inject } from '@angular/core';
import type { Employee } from '#common/staff/employee';
import { UI_KIT } from '#screens/shared/ui-kit';
import { employmentLabel, salaryLabel, shiftLabel } from './employee-labels';
import { EmployeePermissions } from './employee-permissions';
import { EmployeesStore } from './employees-store';

@Component({
  selector: 'app-employee-list',
  imports: [UI_KIT],
  templateUrl: './employee-list.html',
  styleUrl: './employee-list.css',
  host: { class: 'om-stack' },
})
export class EmployeeList {
  protected readonly store = inject(EmployeesStore);
  protected readonly permissions = inject(EmployeePermissions);
  protected readonly employmentLabel = employmentLabel;
  protected readonly salaryLabel = salaryLabel;
  protected readonly shiftLabel = shiftLabel;

  protected badge({ name }: Employee): string {
    // Split by code points, so that a character outside the basic plane is not cut in half. "Ravi"
    // gives "RA", and a name of one letter just that letter.
    return Array.from(name).slice(0, 2).join('').toUpperCase();
  }

  protected openRow(event: Event, employee: Employee): void {
    // The event may start on an icon inside the button, so the ancestors are searched too. Without
    // this check a button in the row would also open the employee.
    const isOnAction = event.target instanceof Element && event.target.closest('button') !== null;
    if (!isOnAction) {
      this.store.open(employee);
    }
  }
}
