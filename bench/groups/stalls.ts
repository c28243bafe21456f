/*
 * Finds how long a till has to wait for a scan while other work keeps the same computer busy. One
 * computer runs with an open shift and a stub in place of the AI service, and a list of barcodes
 * is prepared before anything starts. Screens, requests and maintenance then follow one another,
 * each measuring against that same list.
 */
import { chromium } from '@playwright/test';
import { findBrowser } from '#hosts/browser/find-browser';
import { StubAiService } from '#tests/support/ai-service';
import type { Computer } from '#tests/support/computer';
import { signInAsAdministrator } from '#tests/support/sign-in';
import type { Figure, Measure } from '../figure.ts';
import { readShop, withComputer } from '../running-computer.ts';
import { stopNetworkRecording } from '../screens/network-recording.ts';
import { readShelvedUnits, Shelf, unitsWithOwnBarcode } from '../shops/shelf.ts';
import { measureLongReads, measureOtherScreens } from '../stalls/back-office.ts';
import { measureMaintenance } from '../stalls/maintenance.ts';
import { measureRequests } from '../stalls/requests.ts';
import { Scanner } from '../stalls/scanner.ts';
import { measureStocktake } from '../stalls/stocktake.ts';
import { openShift } from '../till-work.ts';

/** Each figure is the longest that another till's scan waited during that work, unless its name says otherwise. */
export const measure: Measure = async (folder) => {
  const reader = new StubAiService();
  // The stub must be listening before the computer starts, because its address goes into the
  // computer's environment.
  const settings = { OPENAI_BASE_URL: await reader.start(), OPENAI_API_KEY: 'sk-bench' };
  const shelf = new Shelf(unitsWithOwnBarcode(readShop(folder, readShelvedUnits)));
  // Taken off the shelf, not just looked at, so the requests, which get the same shelf later, do
  // not draw these units again.
  const barcodes = Array.from({ length: 1000 }, () => shelf.take().barcode);
  const work = async (computer: Computer) => {
    await openShift(computer.bridge);
    return [
      ...(await measureScreens(computer, barcodes)),
      ...(await measureRequests(computer, barcodes, shelf, reader)),
      ...(await measureMaintenance(computer, barcodes)),
    ];
  };
  // The stub stops whether the work succeeded or failed.
  return withComputer(folder, work, settings).finally(() => reader.stop());
};

async function measureScreens(computer: Computer, barcodes: string[]): Promise<Figure[]> {
  const { bridge } = computer;
  await using browser = await chromium.launch({ executablePath: findBrowser() });
  const page = await browser.newPage({ viewport: { width: 1440, height: 900 } });
  await signInAsAdministrator(page, computer);
  await stopNetworkRecording(page);
  // Declared after the browser and so disposed of before it: scanning ends first, then the browser
  // closes. Both wait for the array below, whose elements are awaited in turn.
  await using scanner = new Scanner(computer.address, barcodes);
  return [
    ...(await measureLongReads(scanner, page, bridge, barcodes[0] ?? '')),
    ...(await measureOtherScreens(scanner, page, bridge)),
    ...(await measureStocktake(scanner, page, bridge, barcodes.slice(0, 30))),
  ];
}
