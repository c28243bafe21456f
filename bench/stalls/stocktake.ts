import type { Page } from '@playwright/test';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { Figure } from '../figure.ts';
import { timePaint } from '../screens/painting.ts';
import { timeOnce } from '../timing.ts';
import { timeOpening } from './back-office.ts';
import type { Scanner } from './scanner.ts';

const WRITE_OFFS = 1000;
const LONG_WRITE = { wait: 1000 };

/** The whole shop is counted on the screen. Its write-offs are too many to click, so a second count takes those. */
export async function measureStocktake(scanner: Scanner, page: Page, bridge: DesktopBridge, barcodes: string[]) {
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await timeOpening(page, '/inventory', 'app-batch-table tr[tabindex]');
  await button('Stocktake').click();
  const start = () => timePaint(page, () => button('Start Stocktake').click(), 'app-stocktake-scanning td.om-num');
  const starting = await scanner.during('Starting a whole-shop stocktake', start, LONG_WRITE);

  await page.getByLabel('Scan barcode').click();
  const samples: number[] = [];
  const scanning = await scanner.during('Scanning for that stocktake', async () => {
    for (const barcode of barcodes) {
      samples.push(await timeScan(page, barcode));
    }
  });
  const painting = { name: 'A stocktake scan, until painted', samples, targets: [{ under: 50 }] };
  return [...starting, ...scanning, painting, ...(await measureCompletion(scanner, bridge))];
}

/** From the scanner's Enter to the frame that shows the scan at the top of the list. */
async function timeScan(page: Page, barcode: string): Promise<number> {
  await using watch = await page.evaluateHandle((scanned) => {
    // No listener hears a scan's Enter go down.
    const entered = new Promise<Event>((resolve) =>
      addEventListener('keyup', (event) => event.key === 'Enter' && resolve(event), { capture: true }),
    );
    const time = entered.then(async ({ timeStamp }) => {
      do {
        await new Promise(requestAnimationFrame);
      } while (document.querySelector('app-stocktake-scanning strong.om-code')?.textContent !== scanned);
      // A message that is posted while a frame is prepared arrives once that frame has been painted.
      const { port1, port2 } = new MessageChannel();
      port1.postMessage(null);
      await new Promise((resolve) => (port2.onmessage = resolve));
      return performance.now() - timeStamp;
    });
    return { time };
  }, barcode);
  await page.keyboard.type(`${barcode}\n`);
  return await watch.evaluate(({ time }) => time);
}

async function measureCompletion(scanner: Scanner, { inventory }: DesktopBridge): Promise<Figure[]> {
  const { id, items } = await inventory.startStocktake({ scope: 'ENTIRE_STORE' });
  const gap = Math.floor(items.length / WRITE_OFFS);
  const resolutions = items.map(({ productItemId }, index) => ({
    productItemId,
    resolution: index % gap === 0 && index / gap < WRITE_OFFS ? ('LOST' as const) : ('KEEP_AVAILABLE' as const),
  }));
  const complete = () => timeOnce(() => inventory.completeStocktake({ id, resolutions }));
  return scanner.during('Completing one with 1,000 write-offs', complete, LONG_WRITE);
}
