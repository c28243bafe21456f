/*
 * Builds a shop network from a host and several counters, then takes two figures from it: the
 * extra time of a scan made at a counter, and the sales that the counters complete together. The
 * scans come first, while no counter is selling. The sales are then checked against the host's
 * database, so a fast but wrong run fails.
 */
import assert from 'node:assert/strict';
import path from 'node:path';
import { Computer } from '#tests/support/computer';
import { startShopNetwork } from '#tests/support/network';
import { inTurn } from '../dice.ts';
import { addedTo, type Figure, type Measure } from '../figure.ts';
import { readShop, withComputer } from '../running-computer.ts';
import { readShelvedUnits, Shelf } from '../shops/shelf.ts';
import { openShift, sellThreeUnits, timeScans } from '../till-work.ts';
import { timeOnce } from '../timing.ts';

const COUNTERS = 8;
const SALES_OF_A_COUNTER = 100;

/** The Main / Host and its counters are all on this machine, so they share its processors and cross no cable. */
export const measure: Measure = async (folder) => {
  const shelf = new Shelf(readShop(folder, readShelvedUnits));
  // Each counter has its own folder, inside the copy of the shop.
  const counters = Array.from({ length: COUNTERS }, (_, index) => new Computer({}, path.join(folder, `till-${index}`)));
  return withComputer(folder, async (host) => {
    try {
      await startShopNetwork(host, ...counters);
      return [await routedScan(host, inTurn(counters, 0), shelf), await busyCounters(host, counters, shelf)];
    } finally {
      // Runs also when the network fails to start, so no counter's process outlives the
      // measurement.
      await Promise.all(counters.map((counter) => counter.kill()));
    }
  });
};

async function routedScan(host: Computer, counter: Computer, shelf: Shelf): Promise<Figure> {
  const samples = addedTo(await timeScans(host.bridge, shelf), await timeScans(counter.bridge, shelf));
  return { name: 'What the network adds to a scan', samples, targets: [{ under: 3 }] };
}

async function busyCounters(host: Computer, counters: Computer[], shelf: Shelf): Promise<Figure> {
  await openShift(host.bridge);
  // Taken before the first sale, so that the query can leave out the payments already in the shop.
  const startedAt = Date.now();
  const answeredNumbers: string[] = [];
  // A counter sells one bill after another; only the counters run side by side.
  const workAt = async ({ bridge }: Computer) => {
    for (let sale = 0; sale < SALES_OF_A_COUNTER; sale += 1) {
      answeredNumbers.push((await sellThreeUnits(bridge, shelf)).invoiceNumber);
    }
  };
  const milliseconds = await timeOnce(() => Promise.all(counters.map(workAt)));

  // Both lists are sorted, as the counters answer in no fixed order. A lost sale lacks a row in
  // the database, and a bill paid twice has one too many.
  assert.deepEqual(paidBillNumbers(host, startedAt), answeredNumbers.toSorted(), 'A sale was lost or doubled.');
  // Eight counters make 800 sales; in 16,000 ms that would be 50 a second, just on the target.
  const samples = [(answeredNumbers.length * 1000) / milliseconds];
  return { name: 'Sales of eight counters together', samples, unit: 'a second', targets: [{ atLeast: 50 }] };
}

/** A bill's number once for each of its payments. */
function paidBillNumbers(host: Computer, since: number): unknown[] {
  const sql = `
    SELECT bill.invoice_number
    FROM sales_payments payment
    JOIN sales_invoices bill ON bill.id = payment.invoice_id
    WHERE payment.created_at >= ?
    ORDER BY bill.invoice_number`;
  return readShop(host.folder, (database) => database.prepare(sql).pluck().all(since));
}
