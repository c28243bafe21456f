import { computed, inject, Injectable, signal } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { localDate } from '#common/local-date';
import { AccessService } from '../access/access-service';
import { desktopBridge } from '../clients/desktop-bridge';
import { MessageBoxes } from '../dialogs/message-boxes';
import { formatDay } from '../format/dates';
import { Busy } from '../state/busy';
import { isChanged, listByKey, listWithoutSent, type OpenedList } from '../state/changes';
import { Feedback } from '../state/feedback';
import { LatestRequest } from '../state/latest-request';
import { saveOverPresent } from '../state/record-conflict';
import { type AttendanceRow, attendanceRow, rebasedRow, rowChanges, statusNote, withPresence } from './attendance-row';

type EmployeeGroup = DesktopBridge['employee'];

/** One day's attendance of every active employee. */
@Injectable()
export class AttendanceEntryStore {
  private readonly api = desktopBridge()?.employee;
  private readonly access = inject(AccessService);
  private readonly boxes = inject(MessageBoxes);
  private readonly request = new LatestRequest();
  private readonly saveRun = new Busy();
  /** The date that the rows belong to; it lags behind `date` while a load is under way or after one failed. */
  private readonly loadedDate = signal<string | null>(null);
  /** The rows before any change of the user's. */
  private opened: OpenedList<AttendanceRow> = new Map();
  private openedAsToday = true;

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
  /** The date's attendance could not be read, so the rows are none, or those of another date. */
  readonly unread = computed(() => this.request.failed() && !this.canSave());

  open(date = this.date()): Promise<void> {
    this.date.set(this.canChooseDate() ? date : localDate());
    this.openedAsToday = this.date() === localDate();
    this.feedback.clear();
    return this.load();
  }

  isUnsaved(): boolean {
    return this.rows().some((row) => isChanged(this.opened.get(keyOf(row)) ?? {}, row));
  }

  change(row: AttendanceRow, changes: Partial<AttendanceRow>): void {
    this.rows.update((rows) => rows.map((other) => (keyOf(other) === keyOf(row) ? { ...other, ...changes } : other)));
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
    if (this.openedAsToday && this.date() !== localDate() && !(await this.isMeantForPastDay())) {
      return;
    }
    await this.saveRun.run(() =>
      this.feedback.attempt('Attendance could not be saved.', async () => {
        this.opened = listWithoutSent(this.opened, this.rows(), keyOf);
        await saveOverPresent(() => this.saveRows(api, source));
        // Nothing is unsaved while the list is read again.
        this.opened = listByKey(this.rows(), keyOf);
        this.feedback.succeed('Attendance saved.');
        await this.load();
      }),
    );
  }

  /** The list has stood open since an earlier day, and whoever saves it in the morning takes it for today's. */
  private async isMeantForPastDay(): Promise<boolean> {
    if (!this.canChooseDate()) {
      await this.open();
      this.feedback.refuse("The day has changed, and nothing was saved. Enter today's attendance.");
      return false;
    }
    const question = `This is the attendance of ${formatDay(this.date())}. Save it for that day? For today's, go back and choose today's date.`;
    const isMeant = await this.boxes.confirm(question, { acceptLabel: 'Save', rejectLabel: 'Back' });
    this.openedAsToday = !isMeant;
    return isMeant;
  }

  /** Others may have entered days or deleted employees since the list was loaded, so it is read again first. */
  private async saveRows(api: EmployeeGroup, source: string): Promise<void> {
    const date = this.date();
    const edited = listByKey(this.rows(), keyOf);
    const changes = (await loadRows(api, date)).flatMap((present) => {
      const row = edited.get(keyOf(present));
      return (row && rowChanges(rebasedRow(present, this.opened.get(keyOf(row)) ?? {}, row))) ?? [];
    });
    for (const day of changes) {
      await api.saveAttendance({ ...day, date, source });
    }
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
        this.opened = listByKey(rows, keyOf);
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
      return attendanceRow(employee, date, day);
    }),
  );
}

function keyOf({ employee }: AttendanceRow): string {
  return employee.id;
}
