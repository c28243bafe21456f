/*
 * Shows an EmployeeDraft for editing, together with the roles and permissions that the template
 * needs. The draft belongs to the parent and holds what is typed, so this component has no copy to
 * keep in step.
 */
import { Component, inject, input, output } from '@angular/core';
import { DatePicker } from '#screens/shared/ui/date-picker';
import { UI_KIT } from '#screens/shared/ui-kit';
import type { EmployeeDraft } from './employee-draft';
import { EmployeeLoginCard } from './employee-login-card';
import { EmployeePermissions } from './employee-permissions';
import { EmployeesStore } from './employees-store';

@Component({
  selector: 'app-employee-form',
  imports: [UI_KIT, DatePicker, EmployeeLoginCard],
  templateUrl: './employee-form.html',
  styles: '.om-split { --om-aside-width: 36%; }',
  host: { class: 'om-stack' },
})
export class EmployeeForm {
  readonly draft = input.required<EmployeeDraft>();
  /**
   * Only reports the wish to cancel; whether typed values may be dropped is for the parent to
   * settle.
   */
  readonly cancelled = output();

  protected readonly store = inject(EmployeesStore);
  protected readonly permissions = inject(EmployeePermissions);
  protected readonly proofTypes = ['Aadhaar', 'Driving Licence', 'Voter ID', 'Passport', 'Other'];
}
