import { openWindow } from '#tests/support/screens';
import { expect, test, vi } from 'vitest';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { useShop } from '#tests/support/shop';
import { LogPanelStore } from './log-panel-store';
import { StatusStore } from './status-store';

const shop = useShop();

async function openPanelAfterAFailure() {
  const window = openWindow(shop.bridge, [StatusStore, LogPanelStore]);
  const status = window.get(StatusStore);
  await new Promise((resolve) => setTimeout(resolve, 2));
  await expect(shop.bridge.templates.delete('missing')).rejects.toThrow();
  await status.start();
  expect(status.unreadErrors()).toBeGreaterThan(0);

  const panel = window.get(LogPanelStore);
  await panel.openLogs();
  expect(status.unreadErrors()).toBe(0);
  return { panel, boxes: window.get(MessageBoxes) };
}

test('a failed call raises the badge, is found by search and goes into the support report', async () => {
  const { panel } = await openPanelAfterAFailure();

  panel.logSearch.set(' TEMPLATES:DELETE ');
  expect(panel.filteredLogs()).toMatchObject([{ level: 'ERROR', module: 'Desktop IPC' }]);
  panel.setLogLevel('WARN');
  expect(panel.filteredLogs()).toEqual([]);

  const writeText = vi.fn();
  vi.stubGlobal('navigator', { clipboard: { writeText } });
  await panel.copySupportReport();
  expect(writeText.mock.lastCall?.[0]).toMatch(/^Ormida ERP Support Report\n[^]*\[Desktop IPC\] templates:delete: /);
  expect(panel.logMessage.success()).toBe('Support report copied.');
});

test.each([
  { answer: null, cleared: false },
  { answer: '', cleared: true },
])('clearing asks first: cleared is $cleared', async ({ answer, cleared }) => {
  const { panel, boxes } = await openPanelAfterAFailure();

  const clearing = panel.clearLogs();
  boxes.current()?.answer(answer);
  await clearing;

  expect((await shop.bridge.logs.list()).length === 0).toBe(cleared);
  expect(panel.filteredLogs().length === 0).toBe(cleared);
});
