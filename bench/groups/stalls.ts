import { chromium } from '@playwright/test';
import { findBrowser } from '#hosts/browser/find-browser';
import { signInAsAdministrator } from '#tests/support/sign-in';
import type { Measure } from '../figure.ts';
import { readShop, withComputer } from '../running-computer.ts';
import { stopNetworkRecording } from '../screens/network-recording.ts';
import { readShelvedUnits, Shelf, unitsWithOwnBarcode } from '../shops/shelf.ts';
import { measureLongReads, measureOtherScreens } from '../stalls/back-office.ts';
import { Scanner } from '../stalls/scanner.ts';
import { measureStocktake } from '../stalls/stocktake.ts';
import { openShift } from '../till-work.ts';

/** Each figure that is not indented is the longest that a scan at another till waited during that work. */
export const measure: Measure = async (folder) => {
  const shelf = new Shelf(unitsWithOwnBarcode(readShop(folder, readShelvedUnits)));
  const barcodesOf = (length: number) => Array.from({ length }, () => shelf.take().barcode);
  await using browser = await chromium.launch({ executablePath: findBrowser() });

  return await withComputer(folder, async (computer) => {
    const { bridge } = computer;
    await openShift(bridge);
    await using page = await browser.newPage({ viewport: { width: 1440, height: 900 } });
    await signInAsAdministrator(page, computer);
    await stopNetworkRecording(page);
    await using scanner = new Scanner(computer.address, barcodesOf(1000));
    return [
      ...(await measureLongReads(scanner, page, bridge, shelf.look().barcode)),
      ...(await measureOtherScreens(scanner, page, bridge)),
      ...(await measureStocktake(scanner, page, bridge, barcodesOf(30))),
    ];
  });
};
