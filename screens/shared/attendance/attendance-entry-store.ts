import { computed, Injectable, signal } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { localDate } from '#common/local-date';
import { desktopBridge } from '../clients/desktop-bridge';
import { Busy } from '../state/busy';
import { Feedback } from '../state/feedback';
import { LatestRequest } from '../state/latest-request';
import { type AttendanceRow, attendanceRow, rowChanges, withPresence } from './attendance-row';

type EmployeeGroup = DesktopBridge['employee'];

/** One day's attendance of every active employee. */
@Injectable()
export class AttendanceEntryStore {
  private readonly api = desktopBridge()?.employee;
  private readonly request = new LatestRequest();
  private readonly saveRun = new Busy();
  /** The date that the rows belong to; it lags behind `date` while a load is under way or after one failed. */
  private readonly loadedDate = signal<string | null>(null);

  readonly date = signal(localDate());
  readonly rows = signal<readonly AttendanceRow[]>([]);
  readonly feedback = new Feedback();
  readonly loading = this.request.pending;
  readonly saving = this.saveRun.active;
  readonly canSave = computed(() => this.loadedDate() === this.date());

  open(date = this.date()): Promise<void> {
    this.date.set(date);
    this.feedback.clear();
    return this.load();
  }

  change(row: AttendanceRow, changes: Partial<AttendanceRow>): void {
    this.rows.update((rows) =>
      rows.map((other) => (other.employee.id === row.employee.id ? { ...other, ...changes } : other)),
    );
  }

  setPresent(row: AttendanceRow, present: boolean): void {
    this.change(row, withPresence(row, present));
  }

  setAllPresent(present: boolean): void {
    this.rows.update((rows) => rows.map((row) => withPresence(row, present)));
  }

  async save(source: string): Promise<void> {
    const api = this.api;
    if (!api || !this.canSave()) {
      return;
    }
    await this.saveRun.run(() =>
      this.feedback.attempt('Attendance could not be saved.', async () => {
        await saveRows(api, this.rows(), this.date(), source);
        this.feedback.succeed('Attendance saved.');
        await this.load();
      }),
    );
  }

  private async load(): Promise<void> {
    const api = this.api;
    const date = this.date();
    if (!api) {
      return;
    }
    await this.request.run(
      () => loadRows(api, date),
      (rows) => {
        this.rows.set(rows);
        this.loadedDate.set(date);
      },
      (failure) => this.feedback.fail(failure, 'Attendance could not be loaded.'),
    );
  }
}

async function loadRows(api: EmployeeGroup, date: string): Promise<AttendanceRow[]> {
  const employees = (await api.list()).filter(({ active }) => active);
  return Promise.all(
    employees.map(async (employee) => {
      const days = await api.attendance({ employeeId: employee.id, month: date.slice(0, 7) });
      const day = days.find((candidate) => candidate.date === date);
      return attendanceRow(employee, day);
    }),
  );
}

async function saveRows(api: EmployeeGroup, rows: readonly AttendanceRow[], date: string, source: string) {
  for (const changes of rows.flatMap((row) => rowChanges(row) ?? [])) {
    const day = await api.saveAttendance({ ...changes.day, date, source });
    if (changes.firstSession) {
      await api.setPrimarySession({ ...changes.firstSession, attendanceId: day.id });
    }
  }
}
