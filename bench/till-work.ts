// What a till does, through the page object of a running computer.
import assert from 'node:assert/strict';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { SaleCompletionResult } from '#common/sales/bill-requests';
import type { Shelf } from './shops/shelf.ts';
import { timeEach } from './timing.ts';

/**
 * The barcode is picked in the untimed prepare step, so a sample covers the lookup alone. With
 * 2000 runs asked for, 2200 lookups take place and the last 2000 times are returned. A barcode
 * that is not found fails the assertion and ends the measurement.
 */
export function timeScans({ pos }: DesktopBridge, shelf: Shelf): Promise<number[]> {
  return timeEach(
    2000,
    () => shelf.look().barcode,
    async (barcode) => assert.ok(await pos.lookupBarcode(barcode)),
  );
}

export async function openShift({ pos }: DesktopBridge): Promise<void> {
  await pos.openCashSession({ denominations: { total: 10_000 } });
}

export function sellThreeUnits({ pos }: DesktopBridge, shelf: Shelf): Promise<SaleCompletionResult> {
  return pos.completeSale({ items: shelf.takeRows(3), cashier: 'Asha', paymentMode: 'CASH' });
}
