import { inject, Injectable, signal } from '@angular/core';
import { TillFocus } from '../frame/till-focus';

/** The day's attendance entry, opened over the bill. */
@Injectable()
export class TillAttendance {
  private readonly focus = inject(TillFocus);

  readonly attendanceVisible = signal(false);
  /** The open dialog's own question about what was not saved. */
  confirmLeave: () => boolean | Promise<boolean> = () => true;

  openAttendance(): void {
    this.attendanceVisible.set(true);
    this.focus.focusScan();
  }

  async closeAttendance(): Promise<void> {
    if (await this.confirmLeave()) {
      this.attendanceVisible.set(false);
      this.focus.focusScan();
    }
  }
}
