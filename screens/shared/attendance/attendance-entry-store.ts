import { computed, inject, Injectable, signal } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { localDate } from '#common/local-date';
import { AccessService } from '../access/access-service';
import { desktopBridge } from '../clients/desktop-bridge';
import { Busy } from '../state/busy';
import { Feedback } from '../state/feedback';
import { LatestRequest } from '../state/latest-request';
import { type AttendanceRow, attendanceRow, rebasedRow, rowChanges, statusNote, withPresence } from './attendance-row';

type EmployeeGroup = DesktopBridge['employee'];

/** One day's attendance of every active employee. */
@Injectable()
export class AttendanceEntryStore {
  private readonly api = desktopBridge()?.employee;
  private readonly access = inject(AccessService);
  private readonly request = new LatestRequest();
  private readonly saveRun = new Busy();
  /** The date that the rows belong to; it lags behind `date` while a load is under way or after one failed. */
  private readonly loadedDate = signal<string | null>(null);

  readonly date = signal(localDate());
  readonly rows = signal<readonly AttendanceRow[]>([]);
  readonly feedback = new Feedback();
  readonly loading = this.request.pending;
  readonly saving = this.saveRun.active;
  /** Everyone at the till marks today. Other days decide pay that may be due already. */
  readonly canChooseDate = computed(() =>
    this.access.canFeature('feature.employees.attendance.manage', 'EMPLOYEES', true),
  );
  readonly canSave = computed(() => this.loadedDate() === this.date());

  open(date = this.date()): Promise<void> {
    this.date.set(this.canChooseDate() ? date : localDate());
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

  /** Leave and days off give way only to their own tick. */
  setAllPresent(present: boolean): void {
    this.rows.update((rows) => rows.map((row) => (present && statusNote(row) ? row : withPresence(row, present))));
  }

  async save(source: string): Promise<void> {
    const api = this.api;
    if (!api || !this.canSave()) {
      return;
    }
    if (!this.canChooseDate() && this.date() !== localDate()) {
      await this.open();
      this.feedback.refuse("The day has changed, and nothing was saved. Enter today's attendance.");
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

/** Someone else may have entered a day since the list was loaded, so each row is read again first. */
async function saveRows(api: EmployeeGroup, rows: readonly AttendanceRow[], date: string, source: string) {
  const present = new Map((await loadRows(api, date)).map((row) => [row.employee.id, row]));
  for (const changes of rows.flatMap((row) => rowChanges(rebasedRow(row, present.get(row.employee.id))) ?? [])) {
    const day = await api.saveAttendance({ ...changes.day, date, source });
    if (changes.firstSession) {
      await api.setPrimarySession({ ...changes.firstSession, attendanceId: day.id });
    } else if (changes.removedSessionId) {
      await api.deleteSession(changes.removedSessionId);
    }
  }
}
