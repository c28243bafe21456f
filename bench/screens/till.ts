import assert from 'node:assert/strict';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from '@playwright/test';
import { openRoute } from '#tests/support/sign-in';
import { Till } from '#tests/support/till';
import type { Figure } from '../figure.ts';
import { Shelf, type ShelvedUnit, unitsWithOwnBarcode } from '../shops/shelf.ts';

const SCANS = 30;
const SCAN_GAP_MS = 100;
const LONG_BILL = 100;
const PAINTED_LINE = 'painted line';

/** From the scanner's Enter to the frame that shows the new line. The shift must be open. */
export async function measureTill(page: Page, units: ShelvedUnit[]): Promise<Figure[]> {
  const shelf = new Shelf(unitsWithOwnBarcode(units));
  await openRoute(page, '/pos');
  const till = new Till(page);
  await till.add(shelf.take());
  await timePaintedLines(page);

  const onShortBill = await scanInTurn(till, shelf, SCANS);
  await scanInTurn(till, shelf, LONG_BILL - (await till.lines.count()));
  const onLongBill = await scanInTurn(till, shelf, SCANS);
  return [
    { name: 'Scan to painted line, burst of 30', samples: onShortBill, targets: [{ under: 50 }] },
    { name: 'The same on a bill of 100 lines', samples: onLongBill, targets: [{ under: 50 }] },
  ];
}

/** Leaves one entry in the page's timeline for each new line. */
function timePaintedLines(page: Page): Promise<void> {
  return page.locator('app-cart-grid tbody').evaluate((lines, name) => {
    const enterTimes: number[] = [];
    // No listener hears a scan's Enter go down.
    addEventListener('keyup', ({ key, timeStamp }) => key === 'Enter' && enterTimes.push(timeStamp), true);

    // A message that is posted while a frame is prepared arrives once that frame has been painted.
    const { port1: painting, port2: painted } = new MessageChannel();
    painted.onmessage = () => performance.measure(name, { start: enterTimes.shift() });
    new MutationObserver((changes) => {
      const added = changes.flatMap((change) => [...change.addedNodes]);
      requestAnimationFrame(() => added.forEach(() => painting.postMessage(null)));
    }).observe(lines, { childList: true });
  }, PAINTED_LINE);
}

/** Scans without waiting for the lines, makes sure that all landed in order, and answers their times. */
async function scanInTurn({ page, lines }: Till, shelf: Shelf, count: number): Promise<number[]> {
  const barcodes = Array.from({ length: count }, () => shelf.take().barcode);
  for (const barcode of barcodes) {
    await Promise.all([page.keyboard.type(`${barcode}\n`), pause(SCAN_GAP_MS)]);
  }
  await page.waitForFunction(({ name, count }) => performance.getEntriesByName(name).length === count, {
    name: PAINTED_LINE,
    count,
  });
  assert.deepEqual((await lines.locator('td:nth-child(2)').allTextContents()).slice(-count), barcodes);

  return page.evaluate((name) => {
    const times = performance.getEntriesByName(name).map(({ duration }) => duration);
    performance.clearMeasures(name);
    return times;
  }, PAINTED_LINE);
}
