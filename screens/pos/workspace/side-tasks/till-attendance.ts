import { inject, Injectable, signal } from '@angular/core';
import { TillFocus } from '../frame/till-focus';

/** The day's attendance entry, opened over the bill. */
@Injectable()
export class TillAttendance {
  private readonly focus = inject(TillFocus);

  readonly attendanceVisible = signal(false);

  openAttendance(): void {
    this.attendanceVisible.set(true);
    this.focus.focusScan();
  }

  closeAttendance(): void {
    this.attendanceVisible.set(false);
    this.focus.focusScan();
  }
}
