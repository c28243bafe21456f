/*
 * Switches between the list, the form, the detail view and the attendance entry, and guards typed
 * values on the way. Each change of view made here goes through `leaveView`, which asks first and
 * moves on only with consent. The same question is public as `confirmLeave`, for leaving the page
 * altogether. The stores are provided here, so they and their drafts are created and dropped with
 * the page.
 */
import { Component, inject, viewChild } from '@angular/core';
import type { Employee } from '#common/staff/employee';
import type { ConfirmsLeave } from '#screens/shared/access/guards';
import { AttendanceEntry } from '#screens/shared/attendance/attendance-entry';
import { injectLeaveQuestion } from '#screens/shared/state/unsaved-work';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PinnedFeedback } from '#screens/shared/ui/pinned-feedback';
import { onPageReopened } from '../parts/page-reopened';
import { AdvanceLoanStore } from './detail/advance-loan-store';
import { AttendanceStore } from './detail/attendance-store';
import { EmployeeDetail } from './detail/employee-detail';
import { EmployeeDetailStore } from './detail/employee-detail-store';
import { LeaveStore } from './detail/leave-store';
import { SalaryStore } from './detail/salary-store';
import { EmployeeForm } from './employee-form';
import { EmployeeList } from './employee-list';
import { EmployeePermissions } from './employee-permissions';
import { EMPLOYEES_PROVIDERS } from './employees-providers';
import { EmployeesStore } from './employees-store';

@Component({
  selector: 'app-employees-page',
  imports: [UI_KIT, AttendanceEntry, EmployeeDetail, EmployeeForm, EmployeeList, PinnedFeedback],
  providers: EMPLOYEES_PROVIDERS,
  templateUrl: './employees-page.html',
  host: { class: 'om-page', '[class.om-page--fill]': 'store.view() === "LIST"' },
})
export class EmployeesPage implements ConfirmsLeave {
  protected readonly store = inject(EmployeesStore);
  protected readonly detail = inject(EmployeeDetailStore);
  protected readonly permissions = inject(EmployeePermissions);

  /**
   * The function is called at the time of the question, so it judges the view that is open then.
   */
  readonly confirmLeave = injectLeaveQuestion(() => this.isUnsaved());

  /**
   * Injected by the page rather than reached through the tabs, so that a tab that is not on
   * display can still report what was typed in it.
   */
  private readonly tabs = [inject(AttendanceStore), inject(LeaveStore), inject(SalaryStore), inject(AdvanceLoanStore)];
  /**
   * Undefined while no attendance entry is rendered.
   */
  private readonly attendanceEntry = viewChild(AttendanceEntry);

  constructor() {
    void this.store.load();
    // Coming back to the page leads to the list, but typed values are asked about first.
    onPageReopened(() => void this.returnToList());
  }

  protected startNew(): Promise<void> {
    return this.leaveView(() => this.store.edit());
  }

  protected startEdit(employee: Employee): Promise<void> {
    return this.leaveView(() => this.store.editShown(employee));
  }

  protected returnToList(): Promise<void> {
    return this.leaveView(() => this.store.showList());
  }

  protected async openAttendance(): Promise<void> {
    // When the entry is already open, asking about its unsaved values would make no sense, as
    // nothing is being left.
    if (this.store.view() !== 'ATTENDANCE_ENTRY') {
      await this.leaveView(() => this.store.show('ATTENDANCE_ENTRY'));
    }
  }

  private async leaveView(showNext: () => void): Promise<void> {
    if (await this.confirmLeave()) {
      showNext();
    }
  }

  private isUnsaved(): boolean {
    // Only the view on display is asked. A draft left behind in the form does not hold anyone up
    // in the list.
    switch (this.store.view()) {
      case 'FORM':
        return this.store.draft().isChanged();
      case 'DETAIL':
        // One tab with typed values is enough, whichever tab is selected.
        return this.tabs.some((tab) => tab.isUnsaved());
      default:
        // Serves both the list and the attendance entry; in the list there is no entry, and the
        // comparison turns undefined into false.
        return this.attendanceEntry()?.isUnsaved() === true;
    }
  }
}
