import { expect, onTestFinished, test, vi } from 'vitest';
import { messageOf } from '#common/failure-text';
import { waitForExecution } from './wait-for-execution';

test.each([
  { statuses: ['RUNNING', 'PAUSED', 'COMPLETED'], outcome: 'printed', polls: 3 },
  { statuses: ['RUNNING', 'RECOVERY_REQUIRED'], outcome: 'Print recovery_required.', polls: 2 },
  { statuses: ['PAUSED'], outcome: 'Printer acceptance timed out.', polls: 200 },
  { statuses: [], outcome: 'Print execution was not found.', polls: 1 },
])('waiting through $statuses ends with "$outcome"', async ({ statuses, outcome, polls }) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const getPrintExecution = vi.fn();
  statuses.forEach((status) => getPrintExecution.mockResolvedValueOnce({ status }).mockResolvedValue({ status }));

  const ended = waitForExecution({ getPrintExecution }, 'run').then(() => 'printed', messageOf);
  await vi.runAllTimersAsync();

  expect(await ended).toBe(outcome);
  expect(getPrintExecution).toHaveBeenCalledTimes(polls);
});
