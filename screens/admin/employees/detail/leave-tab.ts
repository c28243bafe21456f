/*
 * Gives the leave template its store, the permissions and the helpers it needs; what is typed
 * lives in LeaveStore, so it outlasts this component.
 */
import { Component, inject } from '@angular/core';
import { DatePicker } from '#screens/shared/ui/date-picker';
import { UI_KIT } from '#screens/shared/ui-kit';
import { EmployeePermissions } from '../employee-permissions';
import { EmployeeDetailStore } from './employee-detail-store';
import { leaveDays, LeaveStore } from './leave-store';

@Component({
  selector: 'app-leave-tab',
  imports: [UI_KIT, DatePicker],
  templateUrl: './leave-tab.html',
  styleUrl: './entry-row.css',
  host: { class: 'om-stack' },
})
export class LeaveTab {
  protected readonly store = inject(LeaveStore);
  protected readonly detail = inject(EmployeeDetailStore);
  protected readonly permissions = inject(EmployeePermissions);
  /**
   * A template reaches only members of its component, hence the field for an imported function.
   */
  protected readonly leaveDays = leaveDays;
  protected readonly tones = { PENDING: 'warning', APPROVED: 'success', REJECTED: 'danger' };
  /**
   * Taken from `tones`, which must therefore be initialised first; a status added there is offered
   * here as well, in the same order.
   */
  protected readonly statuses = Object.keys(this.tones);
}
