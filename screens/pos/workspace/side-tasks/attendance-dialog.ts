import { Component, inject, viewChild } from '@angular/core';
import { AttendanceEntry } from '#screens/shared/attendance/attendance-entry';
import { Dialog } from '#screens/shared/dialogs/dialog';
import { TillAttendance } from './till-attendance';

@Component({
  selector: 'app-attendance-dialog',
  imports: [AttendanceEntry, Dialog],
  template: `
    <app-dialog
      unmanaged
      width="1000"
      icon="calendar-check"
      heading="Employee Attendance"
      subheading="Save attendance and return to the current bill without losing the cart."
      (closed)="attendance.closeAttendance()"
    >
      <app-attendance-entry
        source="MANUAL_POS"
        [compact]="true"
        [showReturn]="true"
        (returned)="attendance.closeAttendance()"
      />
    </app-dialog>
  `,
})
export class AttendanceDialog {
  protected readonly attendance = inject(TillAttendance);
  private readonly entry = viewChild.required(AttendanceEntry);

  constructor() {
    this.attendance.confirmLeave = () => this.entry().confirmLeave();
  }
}
