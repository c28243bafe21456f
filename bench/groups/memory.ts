/*
 * Sells through the bridge for a long day and reports the peak memory of the core process. A
 * probe, loaded into that process through its environment, leaves the peak in a file, which is
 * read once the computer has ended its work.
 */
import assert from 'node:assert/strict';
import fs from 'node:fs';
import path from 'node:path';
import type { Computer } from '#tests/support/computer';
import type { Measure } from '../figure.ts';
import { ProgressLine } from '../progress-line.ts';
import { readShop, withComputer } from '../running-computer.ts';
import { readShelvedUnits, Shelf } from '../shops/shelf.ts';
import { openShift, sellThreeUnits } from '../till-work.ts';

const SALES = 5000;
const MEGABYTE = 1024 * 1024;

/** The resident memory of the core's whole process, with its receipts printing and its cloud service syncing. */
export const measure: Measure = async (folder) => {
  const shelf = new Shelf(readShop(folder, readShelvedUnits));
  const peakFile = path.join(folder, 'peak-memory');
  // Node takes the probe as a module URL, hence the resolve. The second variable carries the path
  // of the file that is read below.
  await withComputer(folder, (computer) => sellAllDay(computer, shelf), {
    NODE_OPTIONS: `--import ${import.meta.resolve('../memory-probe.js')}`,
    ORMIDA_BENCH_PEAK_FILE: peakFile,
  });
  const samples = [Number(fs.readFileSync(peakFile, 'utf8')) / MEGABYTE];
  return [{ name: 'Peak of the core through 5,000 sales', samples, unit: 'MB', targets: [{ under: 250 }] }];
};

async function sellAllDay({ bridge }: Computer, shelf: Shelf): Promise<void> {
  // Changes one setting in the configuration as read and saves it whole, so the other settings
  // stay as they were.
  const configuration = await bridge.pos.getPrintingConfiguration();
  configuration.receiptSettings.autoPrintAfterPayment = true;
  await bridge.pos.savePrintingConfiguration(configuration);
  await openShift(bridge);

  const progress = new ProgressLine('Selling');
  for (let sale = 1; sale <= SALES; sale += 1) {
    await bridge.pos.lookupBarcode(shelf.look().barcode);
    const { printSucceeded, printMessage } = await sellThreeUnits(bridge, shelf);
    // A sale whose receipt failed ends the run, since the figure is meant to include printing.
    assert.ok(printSucceeded, printMessage);
    progress.show(sale, SALES, 'sales');
  }
}
