/*
 * Exercises the runtime log through its service, the real files in the test shop's folder and the
 * export bridge. Each test starts with the log files removed. Time matters in two places: the
 * repeat window runs on a faked clock, and the summary compares timestamps.
 */
import fs from 'node:fs';
import path from 'node:path';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { RuntimeLogInput } from '#common/runtime-log';
import { userDataPath } from '#core/platform/platform';
import { useShop } from '#tests/support/shop';
import { log } from './log.ts';
import { RuntimeLogService } from './runtime-log-service.ts';

const shop = useShop();
const runtimeLog = () => RuntimeLogService.getInstance();
const logPath = () => userDataPath('logs', 'ormida-runtime.log');
const record = (input: Partial<RuntimeLogInput>) =>
  runtimeLog().record({ level: 'ERROR', source: 'RENDERER', message: 'Failed', ...input });

beforeEach(() => runtimeLog().clear());

describe('the runtime log', () => {
  const cyclic: Record<string, unknown> = {};
  cyclic['self'] = cyclic;

  // In "tokens: 3" the s stands between the name and the colon, so the pattern does not match and
  // the number stays. The numeric newPin is masked by its key, before its type is looked at.
  it.each<[Partial<RuntimeLogInput>, object]>([
    [{ message: '[Hub] Connection lost' }, { module: 'Hub', message: 'Connection lost' }],
    [
      { message: '[Hub] Connection lost', module: 'Sync' },
      { module: 'Sync', message: 'Connection lost' },
    ],
    [{ message: '[ ] Started' }, { module: 'Application', message: 'Started' }],
    [{ message: '  ' }, { message: 'Unknown application event' }],
    [{ message: 'x'.repeat(5000) }, { message: `${'x'.repeat(3000)}…` }],
    [{ message: 'token: abc, tokens: 3' }, { message: 'token: [REDACTED], tokens: 3' }],
    [{ message: 'Authorization: Bearer a.b-c' }, { message: 'Authorization: [REDACTED] [REDACTED]' }],
    [{ details: { newPin: 4821, user: 'Asha' } }, { details: '{"newPin":"[REDACTED]","user":"Asha"}' }],
    [{ details: cyclic }, { details: '{"self":"[Circular]"}' }],
  ])('cleans entry %#', (input, stored) => {
    record(input);
    expect(runtimeLog().list()).toMatchObject([stored]);
  });

  it('drops a quick repeat without extending its window', () => {
    // Repeats are judged without their details, so the four records count as the same event. They
    // fall at 0, 500, 1000 and 1500 ms: 500 is within 750 ms of 0 and is dropped, 1000 is stored,
    // and 1500 is dropped again. Had the drop at 500 moved the window, 1000 would be lost too.
    vi.useFakeTimers({ toFake: ['Date'] });
    for (let step = 0; step < 4; step++) {
      record({ details: step });
      vi.advanceTimersByTime(500);
    }
    expect(runtimeLog().list()).toMatchObject([{ details: '2' }, { details: '0' }]);
  });

  it('rotates a full file, keeps five, and counts over all of them', () => {
    for (let round = 1; round <= 6; round++) {
      record({ message: `Round ${round}`, level: round % 2 ? 'WARN' : 'ERROR' });
      // Reading the summary in each round fills the stamp cache, so the final counts also show
      // that rotated files are noticed.
      expect(runtimeLog().summary().latestAt).not.toBeNull();
      // The padding brings the file over the rotation size, so the next record starts a new one.
      // As a blank line it is no entry.
      fs.appendFileSync(logPath(), `${' '.repeat(2 * 1024 * 1024)}\n`);
    }
    expect(fs.readdirSync(path.dirname(logPath()))).toHaveLength(5);
    expect(runtimeLog().list({ search: 'round 1' })).toEqual([]);
    const summary = runtimeLog().summary();
    // Round 6 pushes round 1 out of the last copy. Rounds 2, 4 and 6 remain as errors, 3 and 5 as
    // warnings.
    expect(summary).toMatchObject({ errors: 3, warnings: 2 });
    // The threshold itself is excluded, so asking from the latest entry onwards finds nothing.
    expect(runtimeLog().summary(summary.latestAt ?? 0)).toEqual({ errors: 0, warnings: 0, latestAt: null });
  });

  it('captures the core’s errors and exports them without their secrets', async () => {
    // The password enters by three ways: the message, the details made from the Error, and its
    // stack.
    log.error('[Hub] Login failed password=hunter2', new Error('Refused for password=hunter2'));
    const exportPath = path.join(shop.folder, 'support.txt');
    // The answer is queued before the export asks where to save.
    shop.host.dialogAnswers.push(exportPath);
    await shop.bridge.logs.export();

    const exported = fs.readFileSync(exportPath, 'utf8');
    expect(exported).toContain('[ERROR] [MAIN] [Hub] Login failed password=[REDACTED]');
    expect(exported + fs.readFileSync(logPath(), 'utf8')).not.toContain('hunter2');
  });
});
