import { Component, inject } from '@angular/core';
import type { AttendanceStatus } from '#common/staff/attendance';
import { formatMinutes } from '#screens/shared/format/dates';
import { DatePicker } from '#screens/shared/ui/date-picker';
import { focusAndSelect, injectAfterRender } from '#screens/shared/ui/focus';
import type { Tone } from '#screens/shared/ui/tone';
import { UI_KIT } from '#screens/shared/ui-kit';
import { EmployeePermissions } from '../employee-permissions';
import { EmployeeDetailStore } from './employee-detail-store';
import { AttendanceStore } from './attendance-store';

@Component({
  selector: 'app-attendance-tab',
  imports: [UI_KIT, DatePicker],
  templateUrl: './attendance-tab.html',
  styleUrls: ['./entry-row.css', './attendance-tab.css'],
  host: { class: 'om-stack' },
})
export class AttendanceTab {
  protected readonly store = inject(AttendanceStore);
  protected readonly detail = inject(EmployeeDetailStore);
  protected readonly permissions = inject(EmployeePermissions);
  protected readonly minutes = formatMinutes;
  private readonly afterRender = injectAfterRender();

  protected readonly tones: Record<AttendanceStatus, Tone> = {
    PRESENT: 'success',
    ABSENT: 'danger',
    HALF_DAY: 'warning',
    PAID_LEAVE: 'info',
    UNPAID_LEAVE: 'danger',
    WEEK_OFF: 'neutral',
    HOLIDAY: 'neutral',
  };
  protected readonly statuses = Object.keys(this.tones);

  /** The next stop for Tab would else be the "×" of another day's session. */
  protected async leaveSessionEditor(work: Promise<void> | void, actions: HTMLElement): Promise<void> {
    await work;
    if (!this.store.sessionAttendanceId()) {
      this.afterRender(() => focusAndSelect(actions));
    }
  }
}
