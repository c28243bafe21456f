import { randomUUID } from 'node:crypto';
import fc from 'fast-check';
import { expect, it, vi } from 'vitest';
import type { Product } from '#common/catalogue/product';
import type { StockBatch } from '#common/inventory/stock-records';
import type { StocktakeItem, StocktakeResolution } from '#common/inventory/stocktake';
import type { InventorySubmissionRow } from '#common/sales/bill-requests';
import { seedProduct } from '../support/catalogue-over-bridge.ts';
import { chooseMode } from '../support/network.ts';
import { labelPrinterInput, useVirtualPrinters } from '../support/printers.ts';
import { useShop } from '../support/shop.ts';

/** `ORMIDA_RACK_STEPS=2000` walks for minutes, and `ORMIDA_RACK_SEED` takes another way. */
const STEPS = Number(process.env['ORMIDA_RACK_STEPS'] ?? 50);
const SEED = Number(process.env['ORMIDA_RACK_SEED'] ?? 1);

// Units are sold in the order of their time and id, so both follow from the seed for a walk to repeat itself.
const ids = vi.hoisted(() => ({ next: 0, direction: 1 }));
vi.mock('node:crypto', async (importOriginal) => {
  const crypto = await importOriginal<typeof import('node:crypto')>();
  const randomUUID = () => {
    ids.next += ids.direction;
    return ids.next.toString(16).padStart(6, '0') + crypto.randomUUID().slice(6);
  };
  return { ...crypto, randomUUID };
});

const START = Date.parse('2026-03-31T10:00:00+05:30');
const SIZES = ['S', 'M', 'L'];
const PRICES = [200, 300, 450];

interface Offer {
  size: string;
  price: number;
}

/** Its size and price are what it ought to be sold as. The label on it may still say something else. */
interface Garment extends Offer {
  label?: Label | undefined;
}

interface Label extends Offer {
  barcode: string;
}

/** An available unit as the inventory lists it. */
interface Unit extends Offer {
  id: string;
  barcode: string;
  isPrinted: boolean;
  batch: StockBatch;
}

interface Bill {
  id: string;
  garments: Garment[];
  due: number;
  /** It has returns, or a garment without its label, which may be printed for another one before this comes back. */
  isFinal: boolean;
}

const shop = useShop();
const printer = useVirtualPrinters();

const agree = (one: Offer, other: Offer | undefined) => one.size === other?.size && one.price === other.price;
const isRight = (garment: Garment) => agree(garment, garment.label);
const hasLabelOfSize = (garment: Garment) => garment.label?.size === garment.size;
const offersOf = (things: Offer[]) => things.map(({ size, price }) => `${size} at ${price}`).sort();

/** The garments of one product and the labels that hang on them, kept apart from the application. */
class Rack {
  readonly steps: string[] = [];
  private garments: Garment[] = [];
  private writtenOff: Garment[] = [];
  private bills: Bill[] = [];
  private printsRead = 0;
  private readonly rolls = fc.sample(fc.noBias(fc.nat()), { seed: SEED, numRuns: STEPS * 30 }).reverse();
  private readonly product: Product;
  private readonly sharesBarcodes: boolean;

  constructor(product: Product) {
    this.product = product;
    this.sharesBarcodes = product.barcodeMode === 'PER_SKU';
  }

  async step(): Promise<void> {
    const receipts = this.garments.length < 15 ? [this.purchase, this.purchase, this.addItems] : [];
    const sales = [this.sell, this.sell, this.sell, this.sellByName, this.pay, this.cancel, this.returnByScan];
    const changes = [this.correctSize, this.reprice, this.repriceBatch, this.writeOff, this.remove, this.bulkMove];
    const step = this.pick([...receipts, ...sales, ...changes, this.printSome, this.printAll, this.count]);
    this.steps.push(step?.name ?? '');
    vi.setSystemTime(START + this.steps.length * 1000);
    // Within a step the ids rise or fall, whatever else takes some of them meanwhile.
    Object.assign(ids, { next: this.steps.length * 256 + 128, direction: this.pick([1, -1]) });
    await step?.call(this);
    await this.check();
  }

  private async check(): Promise<void> {
    expect(offersOf(await this.units()), 'available units').toEqual(offersOf(this.garments));
    await Promise.all(this.garments.map((garment) => this.checkScan(garment)));
    if ((await this.pendingIds()).length === 0) {
      const wrong = this.garments.filter((garment) => !isRight(garment));
      expect(wrong, 'garments that no waiting label will put right').toEqual([]);
    }
  }

  private async checkScan(garment: Garment): Promise<void> {
    // A shared barcode has the price of its oldest unit, and until the corrected label hangs it means the old size.
    if (garment.label && (!this.sharesBarcodes || isRight(garment))) {
      const match = await shop.bridge.pos.lookupBarcode(garment.label.barcode);
      const alike = this.garments.filter(({ size }) => size === garment.size);
      const offer = { size: match?.sizeName ?? '', price: match?.sellingPrice ?? 0 };
      expect(offersOf(this.sharesBarcodes ? alike : [garment])).toContain(offersOf([offer])[0]);
      expect(match?.itemStatus).toBe(this.sharesBarcodes ? null : 'AVAILABLE');
    }
  }

  private async purchase(): Promise<void> {
    const lines = [this.newGarments(), this.newGarments()];
    const { id: supplierId } = await shop.bridge.suppliers.create({ supplierName: randomUUID() });
    const items = lines.map((line) => ({ ...this.received(line), productName: 'Shirt' }));
    const draft = await shop.bridge.purchases.save({ supplierId, purchaseDate: '2026-03-31', items });
    await shop.bridge.purchases.changeStatus(draft.id, 'VERIFIED', draft.version);
    this.garments.push(...lines.flat());
  }

  private async addItems(): Promise<void> {
    const garments = this.newGarments();
    await shop.bridge.inventory.addItems({ ...this.received(garments), reason: 'Found' });
    this.garments.push(...garments);
  }

  private async printSome(): Promise<void> {
    await this.print((await this.pendingIds()).filter(() => this.pick([true, false])));
  }

  private async printAll(): Promise<void> {
    await this.print(await this.pendingIds());
  }

  private async print(ids: string[]): Promise<void> {
    if (ids.length > 0) {
      const bare = (await this.units()).filter((unit) => !unit.isPrinted).map((unit) => unit.id);
      const { barcodeCenter } = shop.bridge;
      const { data: run, message } = await barcodeCenter.printJobs({ ids });
      const execution = () => barcodeCenter.getPrintExecution({ id: run?.id ?? '' });
      await vi.waitFor(async () => expect((await execution()).data?.status, message).toBe('COMPLETED'), 10_000);
      const prints = printer.labelJobs();
      const labels = labelsIn(prints.slice(this.printsRead).join(''));
      this.printsRead = prints.length;
      const firstLabels = offersOf((await this.units()).filter((unit) => unit.isPrinted && bare.includes(unit.id)));
      for (const label of labels) {
        const position = firstLabels.indexOf(offersOf([label])[0] ?? '');
        firstLabels.splice(position, position < 0 ? 0 : 1);
        this.hang(label, !this.sharesBarcodes || position >= 0);
      }
    }
  }

  /** A label that is not the first of its unit replaces an outdated one. Where there is none, it is thrown away. */
  private hang(label: Label, isFirst: boolean): void {
    const alike = this.garments.filter((garment) => agree(garment, label));
    expect(alike, `garments for the label ${JSON.stringify(label)}`).not.toEqual([]);
    const former = alike.find((garment) => !this.sharesBarcodes && garment.label?.barcode === label.barcode);
    const garment = former ?? alike.find((one) => !isRight(one) && hasLabelOfSize(one) !== isFirst);
    // Nobody can say which of several alike was sold, so a label for one of them may be one too many.
    expect(garment !== undefined || this.sharesBarcodes, `a garment lacks the label ${label.barcode}`).toBe(true);
    if (garment) {
      garment.label = label;
    }
  }

  private async sell(): Promise<void> {
    const sold: Garment[] = [];
    const items: InventorySubmissionRow[] = [];
    for (const scanned of this.garments.filter(isRight).slice(0, this.pick([1, 2, 3]))) {
      const barcode = scanned.label?.barcode ?? '';
      const held = items.flatMap((row) => row.productItemIds);
      const match = await shop.bridge.pos.lookupBarcode({ barcode, excludedProductItemIds: held });
      const free = match?.availableItems.find((unit) => !held.includes(unit.productItemId));
      const offer = { size: match?.sizeName ?? '', price: match?.sellingPrice ?? 0 };
      const itemId = match?.matchedProductItemId ?? free?.productItemId ?? '';
      const isTaken = (garment: Garment) => garment.label?.barcode !== barcode || sold.includes(garment);
      const garment = [scanned, ...this.garments.filter(isRight), ...this.garments].find(
        (one) => agree(one, offer) && !isTaken(one),
      );
      expect(garment, `a garment that sells at ${offer.price}`).toBeDefined();
      sold.push(...(garment ? [garment] : []));
      const line = items.find(
        (row) => this.sharesBarcodes && row.skuId === match?.skuId && row.unitPrice === offer.price,
      );
      line?.productItemIds.push(itemId);
      if (!line) {
        items.push(this.billLine(match?.skuId, offer.price, itemId));
      }
    }
    if (items.length > 0) {
      await this.bill(items, sold);
    }
  }

  /** The cashier takes the garment that the till then books. */
  private async sellByName(): Promise<void> {
    const offers = await shop.bridge.pos.searchProducts('Shirt');
    const offer = this.pick(offers.filter(({ availableQuantity }) => availableQuantity > 0));
    const unit = (await this.units()).find(({ id }) => id === offer?.availableItems[0]?.productItemId);
    if (unit) {
      await this.bill([this.billLine(offer?.skuId, unit.price, unit.id)], this.takeAway([unit]));
    }
  }

  private billLine(skuId = '', unitPrice: number, productItemId: string): InventorySubmissionRow {
    const goods = { productId: this.product.id, skuId, unitPrice, productItemIds: [productItemId] };
    return { lineType: 'INVENTORY', ...goods, originalStockStatus: 'AVAILABLE', sellOverride: false };
  }

  private async bill(items: InventorySubmissionRow[], garments: Garment[]): Promise<void> {
    const bill = await shop.bridge.pos.createBill({ items, cashier: 'Asha' });
    this.bills.push({ id: bill.saleId, garments, due: bill.amountPayable, isFinal: !garments.every(isRight) });
    this.garments = this.garments.filter((garment) => !garments.includes(garment));
  }

  private async pay(): Promise<void> {
    const bill = this.bills.find((one) => one.due > 0);
    if (bill) {
      const payment = { idempotencyKey: bill.id, method: 'CASH', amount: bill.due } as const;
      await shop.bridge.pos.recordPayment({ saleId: bill.id, ...payment });
      bill.due = 0;
    }
  }

  private async cancel(): Promise<void> {
    const { pos } = shop.bridge;
    const bill = this.pick(this.bills.filter((one) => !one.isFinal));
    if (bill) {
      await (bill.due > 0 ? pos.cancelSale(bill.id) : pos.cancelCompletedSale(bill.id));
      this.bills = this.bills.filter((one) => one !== bill);
      this.garments.push(...bill.garments);
    }
  }

  private async returnByScan(): Promise<void> {
    const { pos } = shop.bridge;
    const bill = this.pick(this.bills.filter((one) => one.due === 0 && one.garments.length > 0));
    // The corrected label of one that was sold with an outdated label may hang on another by now.
    const returnable = (bill?.garments ?? []).filter((garment) => !this.sharesBarcodes || isRight(garment));
    const barcode = this.pick(returnable)?.label?.barcode;
    if (bill && barcode) {
      const found = [await pos.lookupExchangeSale(barcode)].flat();
      const match = found.find((one) => ('sale' in one ? one.sale.id : one.eligible && one.saleId) === bill.id);
      const sale = [await pos.lookupExchangeSale(bill.id)].flat()[0];
      const lines = sale && 'items' in sale ? sale.items.filter((one) => one.eligible) : [];
      const scanned = lines.find(({ saleItemId }) => saleItemId === match?.scanned?.saleItemId);
      const line = scanned ?? lines.find((one) => one.barcode === barcode);
      const offer = { size: line?.variantLabel ?? '', price: line?.unitValue ?? 0 };
      const garment = returnable.find((one) => one.label?.barcode === barcode && agree(one, offer));
      const productItemIds = [match?.scanned?.productItemId ?? line?.productItemIds[0] ?? ''];
      const items = [{ originalSaleItemId: line?.saleItemId ?? '', quantity: 1, productItemIds }];
      await pos.confirmExchange({ originalSaleId: bill.id, idempotencyKey: randomUUID(), items });
      expect(garment, 'the returned garment').toBeDefined();
      bill.garments = bill.garments.filter((one) => one !== garment);
      bill.isFinal = true;
      this.garments.push(...(garment ? [garment] : []));
    }
  }

  private async correctSize(): Promise<void> {
    const unit = this.pick(await this.units());
    const size = this.pick(SIZES.filter((other) => other !== unit?.size)) ?? '';
    if (unit) {
      const change = { productItemId: unit.id, targetProductSkuId: this.skuId(size), reason: 'Wrong size' };
      await shop.bridge.inventory.correctItem(change);
      const [garment] = this.garmentsOf([unit]);
      Object.assign(garment ?? {}, { size, ...(this.sharesBarcodes && { label: undefined }) });
    }
  }

  private async reprice(units?: Unit[]): Promise<void> {
    const changed = units ?? (await this.units()).slice(0, 1);
    const sellingPrice = this.pick(PRICES) ?? 0;
    if (changed.length > 0) {
      const productItemIds = changed.map((unit) => unit.id);
      await shop.bridge.inventory.updateItems({ productItemIds, sellingPrice, reason: 'Price', reprint: true });
      this.garmentsOf(changed).forEach((garment) => (garment.price = sellingPrice));
    }
  }

  private async repriceBatch(): Promise<void> {
    const units = await this.units();
    const batch = this.pick(units)?.batch;
    await this.reprice(units.filter((unit) => unit.batch === batch));
  }

  private async writeOff(): Promise<void> {
    const unit = this.pick(await this.units());
    if (unit) {
      await shop.bridge.inventory.createAdjustment({ productItemId: unit.id, targetStatus: 'DAMAGED' });
      this.writtenOff.push(...this.takeAway([unit]));
    }
  }

  private async remove(): Promise<void> {
    const unit = this.pick(await this.units());
    if (unit) {
      await shop.bridge.inventory.removeItem({ productItemId: unit.id, reason: 'Miscount' });
      this.takeAway([unit]);
    }
  }

  private async bulkMove(): Promise<void> {
    const all = await this.units();
    const first = this.pick(all);
    if (first) {
      const { batch, isPrinted } = first;
      const units = all.filter((unit) => unit.batch === batch && unit.isPrinted === isPrinted).slice(0, 2);
      await shop.bridge.inventory.createBulkAdjustment({
        selectionMethod: isPrinted ? 'PRINTED' : 'UNPRINTED',
        targetStatus: 'LOST',
        productId: this.product.id,
        reason: 'Flood',
        productItemIds: units.map((unit) => unit.id),
        lines: [{ ...batch, purchasePrice: batch.purchaseCost, quantity: units.length }],
      });
      this.writtenOff.push(...this.takeAway(units));
    }
  }

  /** One garment may have been stolen, and one that was written off may turn up. */
  private async count(): Promise<void> {
    const { inventory } = shop.bridge;
    const units = await this.units();
    const stolen = this.pick([undefined, this.pick(this.garments.filter(isRight))])?.label?.barcode;
    const found = this.sharesBarcodes ? undefined : this.pick(this.writtenOff.filter((garment) => garment.label));
    const { id } = await inventory.startStocktake({ scope: 'ENTIRE_STORE' });
    const hanging = [...this.garments, ...(found ? [found] : [])].map((garment) => garment.label?.barcode);
    for (const barcode of new Set(hanging)) {
      if (barcode && barcode !== stolen) {
        await inventory.scanStocktake({ id, barcode });
      }
    }
    const { items } = await inventory.getStocktake({ id });
    const isLost = (line: StocktakeItem) => line.expected && !line.scanned && line.barcode === stolen;
    const isFound = (line: StocktakeItem) => !line.expected && line.barcode === found?.label?.barcode;
    const resolutionOf = (line: StocktakeItem): StocktakeResolution => {
      if (line.expected) {
        return isLost(line) ? 'LOST' : 'KEEP_AVAILABLE';
      }
      return isFound(line) ? 'RESTORE_AVAILABLE' : 'KEEP_STATUS';
    };
    const resolutions = items.map((line) => ({ productItemId: line.productItemId, resolution: resolutionOf(line) }));
    await inventory.completeStocktake({ id, resolutions });
    const lostIds = items.filter(isLost).map((line) => line.productItemId);
    const lost = this.takeAway(units.filter((unit) => lostIds.includes(unit.id)));
    this.garments.push(...(found ? [found] : []));
    this.writtenOff = [...this.writtenOff.filter((garment) => garment !== found), ...lost];
  }

  private async units(): Promise<Unit[]> {
    const batches = await shop.bridge.inventory.getStockBatches(this.product.id);
    return batches.flatMap((batch) =>
      batch.availableProductItemIds.map((id) => ({
        id,
        batch,
        size: batch.sizeName ?? '',
        price: batch.sellingPrice,
        barcode: batch.productItemBarcodes[batch.productItemIds.indexOf(id)] ?? '',
        isPrinted: batch.printedBulkMoveProductItemIds.includes(id),
      })),
    );
  }

  /** By its own barcode, else any that looks alike. */
  private garmentsOf(units: Unit[]): Garment[] {
    const left = new Set(this.garments);
    return units.flatMap((unit) => {
      const own = [...left].find((garment) => !this.sharesBarcodes && garment.label?.barcode === unit.barcode);
      const alike = [...left].filter((one) => agree(one, unit) && (this.sharesBarcodes || !one.label));
      const garment = own ?? alike.find((one) => hasLabelOfSize(one) === unit.isPrinted) ?? alike[0];
      expect(garment, `the garment with barcode ${unit.barcode}`).toBeDefined();
      return garment && left.delete(garment) ? [garment] : [];
    });
  }

  private takeAway(units: Unit[]): Garment[] {
    const garments = this.garmentsOf(units);
    this.garments = this.garments.filter((garment) => !garments.includes(garment));
    return garments;
  }

  private async pendingIds(): Promise<string[]> {
    return ((await shop.bridge.barcodeCenter.getPendingLabels()).data ?? []).map((job) => job.id);
  }

  private newGarments(): Garment[] {
    const offer = { size: this.pick(SIZES) ?? '', price: this.pick(PRICES) ?? 0 };
    return Array.from({ length: this.pick([1, 2, 3]) ?? 1 }, () => ({ ...offer }));
  }

  private received(garments: Garment[]) {
    const [{ size, price: sellingPrice } = { size: '', price: 0 }] = garments;
    return { productSkuId: this.skuId(size), quantity: garments.length, purchasePrice: 100, sellingPrice };
  }

  private skuId(size: string): string {
    return this.product.skus.find((sku) => sku.sizeName === size)?.id ?? '';
  }

  private pick<Value>(values: readonly Value[]): Value | undefined {
    return values[(this.rolls.pop() ?? 0) % values.length];
  }
}

/** A label's texts are the shop, the product, the color, the size, the barcode twice and the price. */
function labelsIn(zpl: string): Label[] {
  const texts = [...zpl.matchAll(/\^FD([^^]*)/g)].map(([, text = '']) => text);
  return Array.from({ length: texts.length / 7 }, (_, position) => {
    const [size = '', barcode = '', , price] = texts.slice(7 * position + 3);
    return { size, barcode, price: Number(price) };
  });
}

it.each(['PER_ITEM', 'PER_SKU'] as const)(
  'sells every garment as its label says (%s)',
  async (barcodeMode) => {
    vi.useFakeTimers({ toFake: ['Date'], now: START });
    await chooseMode(shop, 'SINGLE');
    await shop.bridge.barcodeCenter.savePrinter(labelPrinterInput());
    const variants = SIZES.map((size) => ({ size }));
    const rack = new Rack(await seedProduct(shop, 'Shirt', variants, { barcodeMode }));
    try {
      for (let step = 0; step < STEPS; step += 1) {
        await rack.step();
      }
    } catch (failure) {
      const way = `Seed ${SEED}, step ${rack.steps.length}, after ${rack.steps.slice(-8).join(', ')}`;
      throw new Error(way, { cause: failure });
    }
  },
  60_000 + STEPS * 1000,
);
