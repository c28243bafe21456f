import { computed, inject, Injectable, linkedSignal, signal } from '@angular/core';
import { localDate } from '#common/local-date';
import type { AttendanceDay, AttendanceStatus } from '#common/staff/attendance';
import { isChanged } from '#screens/shared/state/changes';
import { draftOf, linkedDraft, valuesOf } from '../../parts/draft';
import { employeeApi } from '../employee-api';
import { EmployeeDetailStore } from './employee-detail-store';

interface DayValues {
  date: string;
  remarks: string;
}

interface SessionValues {
  inTime: string;
  outTime: string;
  breakMinutes: number | null;
}

const EMPTY_SESSION: SessionValues = { inTime: '', outTime: '', breakMinutes: 0 };

@Injectable()
export class AttendanceStore {
  private readonly detail = inject(EmployeeDetailStore);

  readonly attendance = computed(() => this.detail.data().attendance ?? []);
  private readonly typed = linkedDraft<DayValues>(this.detail.employee, () => ({ date: localDate(), remarks: '' }));
  /** Empty while the month of the date is not loaded: what is stored for the day is not known then. */
  private readonly shownStatus = computed((): AttendanceStatus | '' => {
    const { month = '', attendance } = this.detail.data();
    const date = this.typed.date();
    return attendance && date.startsWith(month) ? (statusOn(date, attendance) ?? 'PRESENT') : '';
  });
  /** Stays as chosen over a change of the date, until it is saved or another employee opens. */
  private readonly status = linkedSignal<{ employee: unknown; shown: AttendanceStatus | '' }, AttendanceStatus | ''>({
    source: () => ({ employee: this.detail.employee(), shown: this.shownStatus() }),
    computation: ({ employee, shown }, before) =>
      before && before.source.employee === employee && before.value !== before.source.shown ? before.value : shown,
  });
  readonly attendanceDraft = { ...this.typed, status: this.status };
  readonly sessionDraft = signal(draftOf(EMPTY_SESSION));
  /** The day whose session editor is open. */
  readonly sessionAttendanceId = signal('');

  isUnsaved(): boolean {
    const session = this.sessionAttendanceId() ? valuesOf(this.sessionDraft()) : EMPTY_SESSION;
    return (
      this.typed.remarks() !== '' ||
      this.attendanceDraft.status() !== this.shownStatus() ||
      isChanged(EMPTY_SESSION, session)
    );
  }

  saveDay(): Promise<void> {
    const { remarks, date, status } = valuesOf(this.attendanceDraft);
    const isChosen = status !== this.shownStatus();
    return this.detail.write(async (employeeId) => {
      // A remark alone must not turn an absence into a day that is paid.
      const stored = statusOn(date, await employeeApi().attendance({ employeeId, month: date.slice(0, 7) }));
      const newStatus = isChosen ? status : (stored ?? status);
      if (!newStatus) {
        throw new Error('Nothing is stored for this day yet. Choose its status.');
      }
      await employeeApi().saveAttendance({
        employeeId,
        date,
        status: newStatus,
        // The form does not show the stored remark, so an empty field is no wish to clear it.
        remarks: remarks.trim() || undefined,
        source: 'MANUAL_DESKTOP',
        verificationMethod: 'MANUAL',
        manuallyAdjusted: true,
      });
      // Or the next day would get it, too.
      this.typed.remarks.set('');
      this.attendanceDraft.status.set(this.shownStatus());
    });
  }

  openSessionEditor(attendanceId: string): void {
    this.sessionDraft.set(draftOf(EMPTY_SESSION));
    this.sessionAttendanceId.set(attendanceId);
  }

  closeSessionEditor(): void {
    this.sessionAttendanceId.set('');
  }

  async saveSession(): Promise<void> {
    const attendanceId = this.sessionAttendanceId();
    const { inTime, outTime, breakMinutes } = valuesOf(this.sessionDraft());
    if (!inTime) {
      return;
    }
    await this.detail.write(async () => {
      await employeeApi().addSession({ attendanceId, inTime, outTime, breakMinutes: breakMinutes ?? 0 });
      this.closeSessionEditor();
    });
  }

  deleteSession(id: string): Promise<void> {
    return this.detail.write(() => employeeApi().deleteSession(id));
  }
}

function statusOn(date: string, days: readonly AttendanceDay[]): AttendanceStatus | undefined {
  return days.find((day) => day.date === date)?.status;
}
