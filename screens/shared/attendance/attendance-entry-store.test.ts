/*
 * Drives the attendance entry store in a window on the shop bridge and judges it mostly by what
 * the bridge has stored afterwards. Each test begins with the clock frozen at 01:00 on the same
 * day. `hire` prepares people, with or without a stored day, and returns a function that reads
 * their month anew at each call, so the same reader serves before and after a save. The people
 * come before `openEntry`, since the rows are read when the list is opened.
 */
import { openWindow, overtaken } from '#tests/support/screens';
import { beforeEach, expect, test, vi } from 'vitest';
import { DAY_MS } from '#common/local-date';
import type { AttendanceInput, AttendanceSessionInput } from '#common/staff/attendance';
import { AccessService } from '#screens/shared/access/access-service';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { chooseMode } from '#tests/support/network';
import { freezeClock, moveClock } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { hireEmployee } from '#tests/support/staff';
import { AttendanceEntryStore } from './attendance-entry-store';
import { type AttendanceRow, statusNote, workedTime } from './attendance-row';

const TODAY = '2026-09-02';
const shop = useShop();

beforeEach(async () => {
  await chooseMode(shop, 'SINGLE');
  // In UTC it is still the day before.
  freezeClock(`${TODAY}T01:00:00`);
});

/**
 * Without `day` nothing is stored and `session` is ignored. An empty `day` stores a day with the
 * defaults, and an empty `session` adds 09:00 to 18:00, which differs from the shift of 10:00 to
 * 19:00 so that stored times and times filled in from the shift can be told apart.
 */
async function hire(name: string, day?: Partial<AttendanceInput>, session?: Partial<AttendanceSessionInput>) {
  const { employee } = shop.bridge;
  const { id: employeeId } = hireEmployee({ name, erpLoginEnabled: false, shiftStart: '10:00', shiftEnd: '19:00' });
  const saved = day && (await employee.saveAttendance({ employeeId, date: TODAY, ...day }));
  if (saved && session) {
    await employee.setPrimarySession({ attendanceId: saved.id, inTime: '09:00', outTime: '18:00', ...session });
  }
  return () => employee.attendance({ employeeId, month: '2026-09' });
}

async function openEntry(): Promise<AttendanceEntryStore> {
  const window = openWindow(shop.bridge, [AttendanceEntryStore]);
  await window.get(AccessService).load();
  const store = window.get(AttendanceEntryStore);
  await store.open();
  return store;
}

/**
 * Searches the store's current rows at each call, and fails the test with the name if the person
 * is not listed.
 */
function rowOf(store: AttendanceEntryStore, name: string): AttendanceRow {
  return store.rows().find((row) => row.employee.name === name) ?? expect.unreachable(`${name} is not listed.`);
}

test('saving unchanged leaves the stored days alone and writes the missing ones from the shift', async () => {
  const onLeave = await hire('Asha', { status: 'PAID_LEAVE' });
  const atWork = await hire('Farhan', {}, { breakMinutes: 60 });
  const unmarked = await hire('Priya');
  // Inactive, so the expected rows do not include this person.
  hireEmployee({ name: 'Left', erpLoginEnabled: false, active: false });
  const before = [await onLeave(), await atWork()];

  const store = await openEntry();
  await store.save('MANUAL_POS');

  expect(store.feedback.success()).toBe('Attendance saved.');
  expect(store.rows().map((row) => row.employee.name)).toEqual(['Asha', 'Farhan', 'Priya']);
  expect([await onLeave(), await atWork()]).toEqual(before);
  // Shows that there was something to preserve: 09:00 to 18:00 is 540 minutes, less the break of
  // 60 gives 480.
  expect(before).toMatchObject([[{ status: 'PAID_LEAVE', sessions: [] }], [{ workedMinutes: 480 }]]);
  expect(await unmarked()).toMatchObject([
    {
      date: TODAY,
      status: 'PRESENT',
      captureSource: 'MANUAL_POS',
      manuallyAdjusted: false,
      sessions: [{ in_time: '10:00', out_time: '19:00' }],
    },
  ]);
});

test('a day before someone joined is stored only when it is ticked, since it would be paid', async () => {
  // Joins on the day after `TODAY`.
  const { id: employeeId } = hireEmployee({ name: 'Asha', joiningDate: '2026-09-03' });
  const days = () => shop.bridge.employee.attendance({ employeeId, month: '2026-09' });
  const store = await openEntry();
  // Ticking everybody passes over her; only the tick on her own row below counts.
  store.setAllPresent(true);
  expect(store.rows().map((row) => [row.present, statusNote(row)])).toEqual([[false, 'NOT JOINED YET']]);
  await store.save('MANUAL_DESKTOP');
  expect(await days()).toEqual([]);

  store.setPresent(rowOf(store, 'Asha'), true);
  await store.save('MANUAL_DESKTOP');
  expect(await days()).toMatchObject([{ date: TODAY, status: 'PRESENT' }]);
});

test('a slow save does not mark present again whom another person has marked absent meanwhile', async () => {
  const unmarked = await hire('Asha');
  // Both lists are opened while she is still unmarked, so neither knows of the ABSENT that
  // follows.
  const [store, late] = [await openEntry(), await openEntry()];
  const { employee } = shop.bridge;
  const [{ employee: asha } = expect.unreachable()] = store.rows();
  const markAbsent = () => employee.saveAttendance({ employeeId: asha.id, date: TODAY, status: 'ABSENT' });
  // Holds for one read only, so that the other person's mark arrives while the save is under way.
  vi.spyOn(employee, 'attendance').mockImplementationOnce(overtaken(employee.attendance, markAbsent));
  await store.save('MANUAL_DESKTOP');
  expect(await unmarked()).toMatchObject([{ status: 'ABSENT' }]);

  // Unless someone has seen her come.
  late.change(rowOf(late, 'Asha'), { checkIn: '11:00' });
  await late.save('MANUAL_DESKTOP');
  // Her own entry wins over the stored ABSENT: 11:00 to the shift's end at 19:00 is 480 minutes.
  expect(await unmarked()).toMatchObject([{ status: 'PRESENT', workedMinutes: 480 }]);
});

test('a changed row keeps whatever the user did not touch', async () => {
  const noted = await hire('Asha', { status: 'HALF_DAY', breakMinutes: 15 }, { outTime: null });
  // A session past midnight: 22:00 to 06:05 is 485 minutes. The row shows these as 8h 05m, while
  // the stored day takes off the break of 60 and has 425.
  const late = await hire('Farhan', { status: 'HALF_DAY' }, { inTime: '22:00', breakMinutes: 60 });
  const absent = await hire('Priya', {}, {});
  const back = await hire('Ravi', { status: 'ABSENT' });

  const store = await openEntry();
  store.change(rowOf(store, 'Asha'), { reason: 'Clinic' });
  store.change(rowOf(store, 'Farhan'), { checkOut: '06:05' });
  store.setPresent(rowOf(store, 'Priya'), false);
  store.setPresent(rowOf(store, 'Ravi'), true);
  // No time is shown for Asha, who has no check-out, nor for Priya, who is now absent. Ravi had no
  // session, so the tick gives him the shift's nine hours.
  expect(store.rows().map(workedTime)).toEqual(['—', '8h 05m', '—', '9h 00m']);
  await store.save('MANUAL_DESKTOP');

  // Priya's session stays stored although she is absent, but counts 0 minutes.
  expect([await noted(), await late(), await absent(), await back()].flat()).toMatchObject([
    { status: 'HALF_DAY', remarks: 'Clinic', breakMinutes: 15, manuallyAdjusted: true, sessions: [{ out_time: null }] },
    { status: 'HALF_DAY', workedMinutes: 425 },
    { status: 'ABSENT', workedMinutes: 0, sessions: [{ in_time: '09:00' }] },
    { status: 'PRESENT', workedMinutes: 540 },
  ]);
});

test('a stored day shows only what is stored, and what is entered over it is stored', async () => {
  const atWork = await hire('Asha', {}, { outTime: null });
  const dayOff = await hire('Farhan', { status: 'WEEK_OFF' });
  const calledIn = await hire('Priya', { status: 'UNPAID_LEAVE' });
  const mistaken = await hire('Ravi', {}, {});

  const store = await openEntry();
  // Changes none of these rows, as each has a stored day: leave and week off stay unticked, and
  // the missing check-out stays empty instead of being filled in from the shift.
  store.setAllPresent(true);
  expect(store.rows().map((row) => [row.present, statusNote(row), row.checkIn, row.checkOut])).toEqual([
    [true, '', '09:00', ''],
    [false, 'WEEK OFF', '', ''],
    [false, 'UNPAID LEAVE', '', ''],
    [true, '', '09:00', '18:00'],
  ]);

  store.change(rowOf(store, 'Asha'), { checkOut: '19:00' });
  store.change(rowOf(store, 'Farhan'), { reason: 'Weekly' });
  store.setPresent(rowOf(store, 'Priya'), true);
  // Leaves a check-out of 18:00 without a check-in, which is refused.
  store.change(rowOf(store, 'Ravi'), { checkIn: '' });
  await store.save('MANUAL_POS');
  expect(store.feedback.error()).toBe('Enter the check-in time of Ravi, or clear the check-out time.');
  // One faulty row holds back the whole save: Asha's valid check-out is not stored either.
  expect(await atWork()).toMatchObject([{ workedMinutes: 0 }]);

  // With both times empty the row is valid again, and the day is stored as PRESENT without a
  // session.
  store.change(rowOf(store, 'Ravi'), { checkOut: '' });
  await store.save('MANUAL_POS');
  // Asha's 09:00 to 19:00 makes 600 minutes; Priya, ticked without times, gets the 540 of her
  // shift.
  expect([await atWork(), await dayOff(), await calledIn(), await mistaken()].flat()).toMatchObject([
    { status: 'PRESENT', workedMinutes: 600 },
    { status: 'WEEK_OFF', remarks: 'Weekly', sessions: [] },
    { status: 'PRESENT', workedMinutes: 540 },
    { status: 'PRESENT', sessions: [] },
  ]);
});

test('a cashier who leaves the list open past midnight cannot save yesterday', async () => {
  const days = await hire('Asha');
  // Comes before the list is opened, so that it is opened for the cashier.
  await shop.bridge.employee.verifyPin({ employeeId: hireEmployee().id, pin: '1357' });
  const store = await openEntry();

  moveClock(DAY_MS);
  await store.save('MANUAL_POS');

  // The list has moved on to the new day by itself, and the refused save wrote to neither day.
  expect([store.date(), store.feedback.error()]).toEqual(['2026-09-03', expect.stringContaining('nothing was saved')]);
  expect(await days()).toEqual([]);
});

test('a list that stood open overnight is saved for its own day only when that is meant', async () => {
  const days = await hire('Asha');
  const window = openWindow(shop.bridge, [AttendanceEntryStore]);
  const [store, boxes] = [window.get(AttendanceEntryStore), window.get(MessageBoxes)];
  await window.get(AccessService).load();
  await store.open();
  moveClock(DAY_MS);

  const mistaken = store.save('MANUAL_DESKTOP');
  expect(boxes.current()?.message).toContain('the attendance of 02 Sep 2026');
  // Null declines, so nothing is stored.
  boxes.current()?.answer(null);
  await mistaken;
  expect(await days()).toEqual([]);

  const meant = store.save('MANUAL_DESKTOP');
  boxes.current()?.answer('');
  await meant;
  expect(await days()).toMatchObject([{ date: TODAY }]);

  // Opening an earlier day on purpose asks nothing at the save, which is awaited here without any
  // box being answered.
  await store.open('2026-09-01');
  await store.save('MANUAL_DESKTOP');
  expect(await days()).toHaveLength(2);
});

test("one day's rows are never saved onto another", async () => {
  const days = await hire('Asha');
  const store = await openEntry();
  // Fails the next reading of the employees only, which is the one for the other day.
  vi.spyOn(shop.bridge.employee, 'list').mockRejectedValueOnce(new Error('Main / Host is unreachable.'));

  await store.open('2026-09-01');
  await store.save('MANUAL_DESKTOP');

  // The old row is still on show, but it can no longer be saved.
  expect([store.feedback.error(), store.canSave(), store.rows().length]).toEqual([
    'Main / Host is unreachable.',
    false,
    1,
  ]);
  // Reads the whole month, so a row written to either day would be found.
  expect(await days()).toEqual([]);
});

test('a day whose answer was lost is stored with its times, and can be corrected', async () => {
  const days = await hire('Asha');
  const { employee } = shop.bridge;
  // Taken before the spy replaces it, so that the fake can still store the day for real.
  const { saveAttendance } = employee;
  const store = await openEntry();
  // The first call stores the day and then throws, as when the answer gets lost on its way back.
  vi.spyOn(employee, 'saveAttendance').mockImplementationOnce(async (day) => {
    await saveAttendance(day);
    throw new Error('Main / Host request timed out.');
  });

  store.change(rowOf(store, 'Asha'), { checkIn: '12:00' });
  await store.save('MANUAL_DESKTOP');
  expect([store.feedback.error(), store.isUnsaved()]).toEqual(['Main / Host request timed out.', true]);
  // 12:00 to 19:00 was stored despite the error, though the store still counts the row as unsaved.
  expect(await days()).toMatchObject([{ workedMinutes: 420 }]);

  store.change(rowOf(store, 'Asha'), { checkIn: '10:00' });
  await store.save('MANUAL_DESKTOP');
  // The second save corrects the day that is already there: 10:00 to 19:00 is 540 minutes.
  expect(await days()).toMatchObject([{ workedMinutes: 540 }]);
  expect(store.isUnsaved()).toBe(false);
});

test('an employee who was deleted meanwhile keeps nobody else from being saved', async () => {
  const days = await hire('Asha');
  const gone = hireEmployee({ name: 'Aman', erpLoginEnabled: false });
  const store = await openEntry();
  // Deleted after the list was read, so the store still has a row for this person when it saves.
  await shop.bridge.employee.delete(gone.id);

  await store.save('MANUAL_DESKTOP');

  expect(store.feedback.success()).toBe('Attendance saved.');
  expect(await days()).toMatchObject([{ status: 'PRESENT' }]);
});
