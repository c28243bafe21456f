/*
 * Drives the screens in a real browser and collects their figures. A computer runs on the shop's
 * folder with an open shift, and each area is measured in a signed-in window of its own, one after
 * another. Once that computer is done with, the start of the application is measured on the same
 * folder.
 */
import { chromium, type Page } from '@playwright/test';
import { findBrowser } from '#hosts/browser/find-browser';
import { signInAsAdministrator } from '#tests/support/sign-in';
import type { Figure, Measure } from '../figure.ts';
import { readShop, withComputer } from '../running-computer.ts';
import { measureInventory } from '../screens/inventory.ts';
import { stopNetworkRecording } from '../screens/network-recording.ts';
import { measureGrid, measureProducts, productsForGrid } from '../screens/products.ts';
import { measurePurchase, measureReview } from '../screens/purchases.ts';
import { measureStart } from '../screens/start.ts';
import { measureTill } from '../screens/till.ts';
import { readShelvedUnits, Shelf } from '../shops/shelf.ts';
import { openShift } from '../till-work.ts';

/** The built screens in Chromium, on the whole application. */
export const measure: Measure = async (folder) => {
  const units = readShop(folder, readShelvedUnits);
  await using browser = await chromium.launch({ executablePath: findBrowser() });

  const figures = await withComputer(folder, async (computer) => {
    await openShift(computer.bridge);
    // Read once through the bridge and shared by the grid, purchase and review measurements.
    const products = await productsForGrid(computer.bridge);
    // A page made straight from the browser has its own context, so sign-in and cookies do not
    // carry over and each window must sign in anew.
    const inNewWindow = async (work: (page: Page) => Promise<Figure[]>) => {
      await using page = await browser.newPage({ viewport: { width: 1440, height: 900 } });
      await signInAsAdministrator(page, computer);
      await stopNetworkRecording(page);
      // The await is needed: without it the page would be disposed of on return, while the work
      // still uses it.
      return await work(page);
    };
    return [
      ...(await inNewWindow((page) => measureTill(page, units))),
      ...(await inNewWindow(measureProducts)),
      ...(await inNewWindow((page) => measureGrid(page, products))),
      ...(await inNewWindow((page) => measurePurchase(page, computer.bridge, products))),
      ...(await inNewWindow((page) => measureReview(page, products))),
      ...(await inNewWindow((page) => measureInventory(page, new Shelf(units).look().barcode))),
    ];
  });
  // Last, because the shop has an administrator to show only by now.
  return [await measureStart(browser, folder), ...figures];
};
