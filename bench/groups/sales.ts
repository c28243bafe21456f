/*
 * Times the work of a till inside one core: barcode scans, paid sales, the reads that a cashier's
 * screen makes of today's business, and product searches. A shift is opened first, and the groups
 * then run strictly in the order written. That order matters, because the paid sales are part of
 * the day that the later reads sum up and list.
 */
import assert from 'node:assert/strict';
import { getDatabase } from '#core/database/connection';
import { PosSaleService } from '#core/pos/pos-sale-service';
import { anOpenShift, anUnpaidBill, aSaleRequest, cashSessions, sales, till } from '#tests/support/sales';
import { inTurn } from '../dice.ts';
import type { Figure, Measure, Target } from '../figure.ts';
import { withCore } from '../running-core.ts';
import { readShelvedUnits, Shelf } from '../shops/shelf.ts';
import { SEARCH_TEXTS } from '../shops/vocabulary.ts';
import { timeEach, timeRuns } from '../timing.ts';

/**
 * With a bare read of 0.01 ms, a scan may take 1 ms. The second target holds the large shop to one
 * and a half times the small one, so scans must hardly slow as the shop grows.
 */
const SCAN_TARGETS: Target[] = [{ timesBare: 100 }, { timesSmall: 1.5 }];

/** Both shops have had the same day by then, so whatever the large one takes longer comes from its past. */
const TODAY_TARGETS: Target[] = [{ under: 20 }, { timesSmall: 2 }];

export const measure: Measure = (folder) =>
  withCore(folder, async () => {
    const shelf = new Shelf(readShelvedUnits(getDatabase()));
    anOpenShift();
    // The elements are awaited from left to right, so paidSale has finished before todaysReads
    // begins.
    return [...(await scans(shelf)), await paidSale(shelf), ...(await todaysReads(shelf)), ...(await searches())];
  });

async function scans(shelf: Shelf): Promise<Figure[]> {
  const hits = await timeEach(
    3000,
    () => shelf.look().barcode,
    (barcode) => assert.ok(till().lookupBarcode(barcode)),
  );
  // Run 0 asks for 8901000000000, run 1 for 8901000007919, and so on, each a new number of 13
  // digits. The assertion makes sure that none belongs to a product.
  const misses = await timeEach(
    3000,
    (run) => String(8_901_000_000_000 + run * 7919),
    (barcode) => assert.equal(till().lookupBarcode(barcode), null),
  );
  return [
    { name: 'Barcode scan, hit', samples: hits, bare: 'read', targets: SCAN_TARGETS },
    { name: 'Barcode scan, miss', samples: misses, bare: 'read', targets: SCAN_TARGETS },
  ];
}

/** The kept shops have automatic printing switched off. */
async function paidSale(shelf: Shelf): Promise<Figure> {
  const samples = await timeEach(
    200,
    () => aSaleRequest(shelf.takeRows(3)),
    (request) => PosSaleService.getInstance().complete(request),
  );
  return {
    name: 'Sale of 3 units, paid',
    samples,
    bare: 'transaction',
    targets: [{ timesBare: 5 }, { timesSmall: 2 }],
  };
}

async function todaysReads(shelf: Shelf): Promise<Figure[]> {
  // The queue is asserted to hold exactly 10 bills, so nothing else in this group may leave an
  // unpaid bill behind.
  for (let waiting = 0; waiting < 10; waiting += 1) {
    anUnpaidBill(shelf.takeRows(2));
  }
  // Each read is awaited before the next one starts, so they do not disturb one another's samples.
  const figureOf = async (name: string, read: () => unknown): Promise<Figure> => {
    return { name, samples: await timeRuns(200, read), bare: 'read', targets: TODAY_TARGETS };
  };
  return [
    await figureOf('Shift state', () => assert.ok(cashSessions().getStatus().cashSales > 0)),
    await figureOf('Payment queue of 10 bills', () => assert.equal(sales().paymentQueue().length, 10)),
    await figureOf("Today's history of 230 bills", () => sales().salesHistory()),
  ];
}

async function searches(): Promise<Figure[]> {
  const figures: Figure[] = [];
  // One figure for each kind of text, so that a slow kind cannot hide behind a fast one.
  for (const [kind, texts] of Object.entries(SEARCH_TEXTS)) {
    const samples = await timeEach(
      60,
      (run) => inTurn(texts, run),
      (text) => till().searchProducts(text),
    );
    figures.push({ name: `Search at the till, ${kind} text`, samples, bare: 'read', targets: [{ under: 50 }] });
  }
  return figures;
}
