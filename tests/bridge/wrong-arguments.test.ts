import { beforeEach, expect, it, vi } from 'vitest';
import { isRecord } from '#common/plain-values';
import { execute, getDatabase, queryAll } from '#core/database/connection';
import { aStockedProduct } from '#tests/support/catalogue';
import { aSale, freezeClock, moveClock, rowOf } from '#tests/support/sales';
import { type Member, requestMembers } from './members.ts';
import { useSingleSystem } from './single-system.ts';
import { SOUND_REQUESTS } from './sound-requests.ts';

const shop = useSingleSystem();

const WRONG_VALUES: Record<string, unknown> = {
  nothing: undefined,
  null: null,
  true: true,
  'a negative number': -1.5,
  'a huge number': 1e308,
  'a huge text': 'x'.repeat(100_000),
  'a list': [null],
  'an object': {},
  'the name __proto__': '__proto__',
  'an own __proto__': JSON.parse('{"__proto__": {"polluted": true}}'),
  SQL: `' OR 1=1; DROP TABLE products; --`,
  'a path': '../../../etc/passwd',
};

/** What the language or the database says when nobody checked, and what the label channels put in its place. */
const UNCLEAR = new RegExp(
  [
    '(Type|Range|Syntax|Sqlite)Error',
    'Cannot (read|destructure|convert)',
    'is not (a function|iterable)',
    'can only bind|parameter',
    'Barcode operation failed',
    'Error$',
  ].join('|'),
);

/** Notes every write to a business table. A note is rolled back with its write. */
function watchWrites(): void {
  const tables = queryAll<{ name: string }>(
    `SELECT name FROM sqlite_schema
     WHERE type = 'table' AND name NOT LIKE 'sqlite%' AND name NOT LIKE '%sync%' AND name <> 'app_metadata'`,
  );
  getDatabase().exec('CREATE TEMP TABLE written (name TEXT)');
  for (const { name } of tables) {
    for (const event of ['INSERT', 'UPDATE', 'DELETE']) {
      getDatabase().exec(
        `CREATE TEMP TRIGGER watch_${event}_${name} AFTER ${event} ON ${name}
         BEGIN INSERT INTO written VALUES ('${name}'); END`,
      );
    }
  }
}

/** The failure's text, whether it was raised or answered in an envelope; undefined for a success. */
function refusalOf(call: Promise<unknown>): Promise<string | undefined> {
  return call.then(
    (answer) => {
      if (isRecord(answer) && answer['success'] === false && answer['data'] === null) {
        return String(answer['message']);
      }
      return isRecord(answer) && isRecord(answer['error']) ? String(answer['error']['message']) : undefined;
    },
    (failure: Error) => failure.message,
  );
}

/** Makes the call, and adds to `faults` when it is refused unclearly or after a change. Answers whether it was. */
async function isRefused(member: Member, args: unknown[], what: string, faults: string[]): Promise<boolean> {
  // Shifts and expenses are numbered by the second.
  moveClock();
  execute('DELETE FROM written');
  const refusal = await refusalOf(member.call(...args));
  if (refusal === undefined) {
    return false;
  }
  if (refusal === '' || UNCLEAR.test(refusal)) {
    faults.push(`${member.name} with ${what}: ${refusal.slice(0, 200)}`);
  }
  for (const { name } of queryAll<{ name: string }>('SELECT DISTINCT name FROM written')) {
    faults.push(`${member.name} with ${what} was refused, but wrote to ${name}`);
  }
  return true;
}

/** The path of every value inside `value`, down to the members of a list's records. */
function pathsIn(value: unknown, depth = 4): string[][] {
  if (typeof value !== 'object' || value === null || depth === 0) {
    return [];
  }
  return Object.entries(value).flatMap(([key, inner]) => [
    [key],
    ...pathsIn(inner, depth - 1).map((path) => [key, ...path]),
  ]);
}

function withValueAt(args: unknown[], path: string[], value: unknown): unknown[] {
  const copy = structuredClone(args);
  const parent = path.slice(0, -1).reduce<object>((outer, key) => Reflect.get(outer, key), copy);
  Reflect.set(parent, path.at(-1) ?? '', value);
  return copy;
}

function expectNoHarm(faults: string[]): void {
  expect(faults).toEqual([]);
  expect(getDatabase().pragma('integrity_check', { simple: true })).toBe('ok');
  expect({}).not.toHaveProperty('polluted');
}

beforeEach(() => {
  freezeClock();
  aSale([rowOf(aStockedProduct().items.slice(0, 1))]);
  watchWrites();
});

it('answers or refuses clearly whatever any member is handed', async () => {
  vi.spyOn(shop.host.platform, 'quit').mockImplementation(() => {});
  const faults: string[] = [];

  for (const member of requestMembers(shop.bridge)) {
    for (const [what, wrong] of Object.entries(WRONG_VALUES)) {
      await isRefused(member, [wrong, wrong, wrong], what, faults);
    }
  }

  expectNoHarm(faults);
  expect((await shop.bridge.pos.salesHistory({ start: 0, end: Date.now() })).rows).toHaveLength(1);
});

it.each(Object.entries(SOUND_REQUESTS))('%s stands one wrong value in a sound request', async (name, soundRequest) => {
  const member = requestMembers(shop.bridge).find((candidate) => candidate.name === name) ?? expect.unreachable();
  expect(await refusalOf(member.call(...soundRequest()))).toBeUndefined();
  const faults: string[] = [];

  moveClock();
  let args = soundRequest();
  for (const path of pathsIn(args)) {
    for (const [what, wrong] of Object.entries(WRONG_VALUES)) {
      if (!(await isRefused(member, withValueAt(args, path, wrong), `${what} at ${path.join('.')}`, faults))) {
        moveClock();
        args = soundRequest();
      }
    }
  }

  expectNoHarm(faults);
});
