import { openWindow } from '#tests/support/screens';
import { beforeEach, expect, test, vi } from 'vitest';
import { AccessService } from '#screens/shared/access/access-service';
import { chooseMode } from '#tests/support/network';
import { anOpenShift, aSale, manualRow } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { SalesExport } from './sales-export';
import { SalesHistoryStore } from './sales-history-store';

const shop = useShop();
beforeEach(() => chooseMode(shop, 'SINGLE'));

test('a period that could not be loaded shows and exports no bills of another, and keeps its error', async () => {
  anOpenShift();
  aSale([manualRow(100)]);
  const { pos } = shop.bridge;
  const salesHistory = vi.fn(pos.salesHistory);
  const window = openWindow({ ...shop.bridge, pos: { ...pos, salesHistory } }, [SalesHistoryStore, SalesExport]);
  const [history, salesExport] = [window.get(SalesHistoryStore), window.get(SalesExport)];
  await window.get(AccessService).load();
  await history.load();
  expect([history.rows().length, history.sessions().length, salesExport.canExport()]).toEqual([1, 1, true]);

  salesHistory.mockRejectedValueOnce(new Error('Main / Host request timed out.'));
  await history.chooseDatePreset('YESTERDAY');
  await salesExport.exportExcel();
  expect([history.rows(), history.sessions(), history.summary().invoice_count]).toEqual([[], [], 0]);
  expect([salesExport.canExport(), history.feedback.error()]).toEqual([false, 'Main / Host request timed out.']);

  await history.load();
  expect([history.isUnknown(), salesExport.canExport()]).toEqual([false, true]);
});
