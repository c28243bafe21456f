/*
 * Times stock reads and stock receipts on the inventory repository within one core. The reads come
 * first and the receipts last, because receipts add batches and would change what the reads have
 * to load.
 */
import assert from 'node:assert/strict';
import { getDatabase } from '#core/database/connection';
import { InventoryRepository } from '#core/inventory/inventory-repository';
import { aProduct } from '#tests/support/catalogue';
import type { Measure } from '../figure.ts';
import { withCore } from '../running-core.ts';
import { readShelvedUnits, Shelf } from '../shops/shelf.ts';
import { timeEach, timeOnce, timeRuns } from '../timing.ts';

export const measure: Measure = (folder) =>
  withCore(folder, async () => {
    const inventory = InventoryRepository.getInstance();
    const readAllBatches = () => assert.ok(inventory.getStockBatches().length > 0);
    // Must stay the first use of getStockBatches in this core, or the figure would no longer show
    // a first call.
    const firstCall = await timeOnce(readAllBatches);
    const laterCalls = await timeRuns(3, readAllBatches);

    const shelf = new Shelf(readShelvedUnits(getDatabase()));
    const ofOneProduct = await timeEach(
      500,
      () => shelf.look().productId,
      (productId) => assert.ok(inventory.getStockBatches(productId).length > 0),
    );
    const receipts = await timeEach(
      10,
      () => aProduct().sku.id,
      (productSkuId) => inventory.createOpeningStock({ productSkuId, quantity: 1000, unitCost: 100 }),
    );

    // Listed in another order than measured. The single sample of the first call is its own
    // median.
    return [
      { name: 'Receiving 1,000 units', samples: receipts, bare: 'transaction', targets: [{ under: 250 }] },
      { name: "One product's batches", samples: ofOneProduct, bare: 'read', targets: [{ under: 10 }] },
      { name: 'All batches, first call after a start', samples: [firstCall], bare: 'read', targets: [{ under: 2000 }] },
      { name: 'All batches, later calls', samples: laterCalls, bare: 'read', targets: [{ under: 2000 }] },
    ];
  });
