/*
 * Exercises the account routes and the operator's commands from outside: two enrolled computers
 * post requests, and the effects are read back from later answers. Main is enrolled before
 * counter, which matters because only the shop's first computer may create the administrator. The
 * helpers reduce an answer to the one value that a test compares. Time is moved by faking the
 * date, and the real clock returns after each test.
 */
import { scryptSync } from 'node:crypto';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { EmployeeProjection } from '#common/staff/login-exchange';
import { useCloud } from '#tests/support/cloud';
import type { Enrolment } from '../provisioning-file.ts';

const cloud = useCloud();
let main: Enrolment;
let counter: Enrolment;

beforeEach(() => {
  main = cloud.enrol('Main');
  counter = cloud.enrol('Counter');
});
afterEach(() => vi.useRealTimers());

/**
 * The id equals the name, so tests can log in with the name. The salt is fixed on purpose: the
 * same PIN gives the same hash, so a second push counts as an unchanged PIN. Its 32 hex digits and
 * the 43 characters of a 32-byte hash in base64url are the lengths that the pushed shape demands.
 * Changes are spread last and override any default.
 */
function employee(name: string, pin = '1357', changes: Partial<EmployeeProjection> = {}): EmployeeProjection {
  const salt = 'ab'.repeat(16);
  return {
    employeeId: name,
    employeeCode: `EMP-${name}`,
    name,
    roleCode: 'CASHIER',
    roleName: 'Cashier',
    accessStatus: 'ACTIVE',
    pinStatus: 'CONFIGURED',
    permissions: [{ moduleCode: 'POS', access: 'WRITE' }],
    pinVerifier: { algorithm: 'SCRYPT_V1', salt, hash: scryptSync(pin, salt, 32).toString('base64url') },
    updatedAt: 1,
    ...changes,
  };
}

/**
 * The users given are the computer's whole list, so a push without users removes all it had.
 */
const push = (from: Enrolment, ...users: EmployeeProjection[]) => cloud.post(from, '/v1/erp-users/sync', { users });
const createAdmin = (name = 'Asha') => cloud.post(main, '/v1/erp-users/bootstrap-admin', { name, pin: '4821' });
const pull = async (from: Enrolment) => (await cloud.post(from, '/v1/erp-users/commands/pull')).body.commands;

/**
 * Logs in at the counter, so an employee pushed by main also proves that logins work across
 * computers.
 */
async function logIn(employeeId: string, pin: string): Promise<string> {
  const { body } = await cloud.post(counter, '/v1/mobile-auth/login', { employeeId, pin });
  return body.success ? 'signed in' : body.error.message;
}

async function listedNames(): Promise<string[]> {
  const { body } = await cloud.post(main, '/v1/mobile-auth/users');
  return body.users.map((user: { name: string }) => user.name);
}

/**
 * Only the date is faked, so real requests and their timers go on. Skips add up, since the date
 * read here may already be a faked one: 16 and then -60 ends 44 minutes before the start.
 */
function skipMinutes(minutes: number): void {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + minutes * 60_000 });
}

describe('untrusted input', () => {
  test.each([
    ['an unknown path', '/constructor', {}, 404],
    ['a body that is not JSON', '/v1/mobile-auth/users', '{', 400],
    ['a wrong shape', '/v1/erp-users/sync', { users: [{ employeeId: 7 }] }, 400],
    ['a malformed PIN', '/v1/erp-users/bootstrap-admin', { name: 'Asha', pin: '98765' }, 400],
    ['an oversized body', '/v1/mobile-auth/users', { filler: 'x'.repeat(2_000_000) }, 413],
  ])('%s is refused with a message', async (_case, path, body, status) => {
    const answer = await cloud.post(main, path, body);
    expect(answer).toEqual({ status, body: { success: false, error: { message: expect.stringMatching(/\.$/) } } });
    // The malformed PIN from the table must not be echoed in the message.
    expect(answer.body.error.message).not.toContain('98765');
    // No refused request may leave a user behind.
    expect(await listedNames()).toEqual([]);
  });

  test('only a known token is served, and no token is stored', async () => {
    expect((await cloud.post({ deviceToken: 'guess' }, '/v1/device/print-templates')).status).toBe(401);
    expect((await cloud.post(main, '/v1/device/print-templates')).body.printTemplates).toEqual([]);
    // Searches the bytes of the whole database, so a token kept as plain text in any table would
    // be found.
    expect(cloud.database.serialize().includes(main.deviceToken)).toBe(false);
  });
});

describe('the first administrator', () => {
  test('is created once, however many ask at the same time', async () => {
    // Checking and closing the setup share one transaction, so one request wins and the other two
    // get 409.
    const answers = await Promise.all([createAdmin(), createAdmin('Intruder'), createAdmin('Another')]);
    expect(answers.map(({ status }) => status).sort()).toEqual([200, 409, 409]);
    expect(answers.find(({ status }) => status === 200)?.body.user).toMatchObject({
      roleCode: 'ADMIN',
      permissions: [],
    });
  });

  test('is created at the first computer alone', async () => {
    // Hides the outer counter with a computer enrolled later still, so it cannot be the shop's
    // first.
    const counter = cloud.enrol();
    // Listing users is refused here too, because both routes ask awaitsAdministratorFrom, which
    // throws for a later computer.
    for (const path of ['/v1/mobile-auth/users', '/v1/erp-users/bootstrap-admin']) {
      const answer = await cloud.post(counter, path, { name: 'Stranger', pin: '1111' });
      expect(answer).toMatchObject({
        status: 409,
        body: { error: { message: expect.stringContaining('Create one at') } },
      });
    }
    expect((await cloud.post(main, '/v1/mobile-auth/users')).body).toMatchObject({ awaitsAdministrator: true });
    expect((await createAdmin()).status).toBe(200);
    // Once a user has existed, that check returns before it compares computers, so the same
    // request now succeeds.
    expect((await cloud.post(counter, '/v1/mobile-auth/users')).body.users).toHaveLength(1);
  });

  test('cannot be created in a shop whose users were all removed', async () => {
    await push(main, employee('Ravi'));
    // The empty list deletes Ravi but leaves has_had_user set, and that flag, not the number of
    // users, decides.
    await push(main);
    expect((await createAdmin()).status).toBe(409);
  });

  test('gets a new PIN from the operator, who can also shut them out', async () => {
    const { employeeId } = (await createAdmin()).body.user;
    // The zeros matter: a PIN is text, and as a number 0007 would become 7.
    await cloud.operate('reset-pin', 'asha', '--pin', '0007');
    expect([await logIn(employeeId, '4821'), await logIn(employeeId, '0007')]).toEqual(['Incorrect PIN.', 'signed in']);
    await cloud.operate('disable-login', 'Asha');
    expect(await logIn(employeeId, '0007')).toBe('Login is disabled for this user.');
    await cloud.operate('enable-login', 'Asha');
    expect(await logIn(employeeId, '0007')).toBe('signed in');
  });
});

test("a pushed list touches only its own computer's employees", async () => {
  const adminId = (await createAdmin()).body.user.employeeId;
  // Roleless is stored but does not show up in the listing, which leaves out users without a role.
  await push(main, employee('Ravi'), employee('Meena'), employee('Roleless', '1357', { roleCode: '' }));
  // Ravi belongs to main and the administrator to no computer, so both are skipped with their new
  // PIN, and only Zoya is added.
  await push(counter, employee('Ravi', '0000'), employee(adminId, '0000'), employee('Zoya'));
  expect(await listedNames()).toEqual(['Asha', 'Meena', 'Ravi', 'Zoya']);
  expect([await logIn('Ravi', '0000'), await logIn(adminId, '0000')]).toEqual(['Incorrect PIN.', 'Incorrect PIN.']);

  // Takes away Zoya alone; Meena goes with main's shorter list below.
  await push(counter);
  await push(main, employee('Ravi'));
  expect(await listedNames()).toEqual(['Asha', 'Ravi']);
});

test('five wrong PINs lock a user, even when sent at once, until the time is up, the clock is put back or the PIN changes', async () => {
  const locked = 'Too many incorrect PIN attempts. Try again later.';
  const guess = () => Promise.all(Array.from({ length: 7 }, () => logIn('Ravi', '0000')));
  await push(main, employee('Ravi'));
  // Of seven guesses sent together, five are counted as wrong and the other two already meet the
  // lock.
  expect((await guess()).filter((message) => message === 'Incorrect PIN.')).toHaveLength(5);
  // The pushed hash is unchanged, so the PIN is not stored again and the lock stands.
  await push(main, employee('Ravi'));
  expect(await logIn('Ravi', '1357')).toBe(locked);

  skipMinutes(16);
  expect(await logIn('Ravi', '1357')).toBe('signed in');
  await guess();
  // The end of the lock is now over an hour away, further than a lock can last, so it no longer
  // counts.
  skipMinutes(-60);
  expect(await logIn('Ravi', '1357')).toBe('signed in');
  await guess();
  // A different hash stores the PIN anew, which clears the failures and the lock.
  await push(main, employee('Ravi', '2468'));
  expect(await logIn('Ravi', '2468')).toBe('signed in');
});

test("a command holds at once and waits for the employee's own computer until that one acknowledges it", async () => {
  await push(main, employee('Ravi'));
  await cloud.operate('disable-login', 'EMP-Ravi');
  // This list still says ACTIVE, as its computer has not seen the command, and must not enable the
  // login again.
  await push(main, employee('Ravi'));
  expect(await logIn('Ravi', '1357')).toBe('Login is disabled for this user.');

  const [command] = await pull(main);
  const acknowledgement = { results: [{ id: command.id, status: 'APPLIED' }] };
  // The counter does not keep Ravi, so its acknowledgement has to leave the command pending.
  await cloud.post(counter, '/v1/erp-users/commands/acknowledge', acknowledgement);
  expect(await pull(counter)).toEqual([]);
  expect(await pull(main)).toEqual([{ id: command.id, employeeId: 'Ravi', action: 'DISABLE_LOGIN' }]);

  await cloud.post(main, '/v1/erp-users/commands/acknowledge', acknowledgement);
  expect(await pull(main)).toEqual([]);
});

test('no name can hide a user from the operator, who looks for strangers after a loss', async () => {
  // The name carries terminal sequences that move the cursor up and erase a line, then a line
  // break to pass as another user.
  await push(counter, employee('Mallory\u001b[1A\u001b[2K\nAsha'));
  const lines = (await cloud.operate('list')).split('\n');
  expect(lines.at(-1)).toMatch(/Mallory.*Asha/);
  // Lines are joined without a separator because a line break is itself a control character.
  expect(lines.join('')).not.toMatch(/\p{Cc}/u);
});

describe('a recovery code', () => {
  const issue = async () => /\d{8}/.exec(await cloud.operate('recovery-code', 'Ravi'))?.[0];
  const redeem = async (code: string | undefined) =>
    (await cloud.post(main, '/v1/auth/recovery/verify-otp', { employeeId: 'Ravi', code, newPin: '9999' })).status;

  beforeEach(() => push(main, employee('Ravi')));

  test('reaches only the operator, works once, and its PIN outlasts the next push', async () => {
    const sent = await cloud.post(main, '/v1/auth/recovery/send-otp', { employeeId: 'Ravi' });
    // Without a single digit in the answer, no code can be in it.
    expect(JSON.stringify(sent.body)).not.toMatch(/\d/);
    expect(await cloud.operate('list')).toContain('asked for a recovery code');
    const code = await issue();
    // The first use deletes the code, so the second finds none.
    expect([await redeem(code), await redeem(code)]).toEqual([200, 403]);
    // A recovered PIN leaves pushed_pin_hash alone, so this push looks unchanged and 9999 stays.
    await push(main, employee('Ravi'));
    expect(await logIn('Ravi', '9999')).toBe('signed in');
  });

  test('is void after three wrong attempts or a quarter of an hour', async () => {
    const guessedAt = await issue();
    await Promise.all([redeem('1'), redeem('2'), redeem('3')]);
    // Even the right code fails once three wrong ones have used up its attempts.
    expect(await redeem(guessedAt)).toBe(403);
    const stale = await issue();
    skipMinutes(16);
    expect(await redeem(stale)).toBe(403);
    // Failed attempts to redeem leave the old PIN working.
    expect(await logIn('Ravi', '1357')).toBe('signed in');
  });
});
