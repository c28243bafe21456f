/*
 * Trades in one product over a bridge and checks a computer's database file against what was
 * answered. A Trader is made by openShop, which creates the product, the supplier and the cash
 * session that later calls rely on. Ids are stored only after the last call of an operation has
 * returned, so the lists hold confirmed work alone. auditDatabase reads the file directly and
 * looks for confirmed ids that are absent, while extra records do not fail it.
 */
import { randomUUID } from 'node:crypto';
import path from 'node:path';
import Sqlite from 'better-sqlite3';
import { expect } from 'vitest';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { ProductSku } from '#common/catalogue/product';
import { localDate } from '#common/local-date';
import type { InventorySubmissionRow } from '#common/sales/bill-requests';
import { getDatabase, queryAll, setConnection } from '#core/database/connection';
import { firstSkuOf, seedProduct } from '../support/catalogue-over-bridge.ts';
import type { Computer } from '../support/computer.ts';
import { checkInvariants } from '../support/invariants.ts';

const PRICE = 499;

/** Buys and sells one product through the bridge, and remembers every operation that was answered. */
export class Trader {
  readonly saleIds: string[] = [];
  readonly purchaseIds: string[] = [];
  private readonly bridge: DesktopBridge;
  private readonly sku: ProductSku;
  private readonly supplierId: string;

  private constructor(bridge: DesktopBridge, sku: ProductSku, supplierId: string) {
    this.bridge = bridge;
    this.sku = sku;
    this.supplierId = supplierId;
  }

  static async openShop(computer: Computer): Promise<Trader> {
    const { bridge } = computer;
    const shirt = await seedProduct(computer, 'Oxford Shirt', [{ purchasePrice: 300, sellingPrice: PRICE }]);
    const supplier = await bridge.suppliers.create({ supplierName: 'Kanchi Weavers' });
    await bridge.pos.openCashSession({ denominations: { total: 1000 } });
    return new Trader(bridge, firstSkuOf(shirt), supplier.id);
  }

  async buy(quantity: number): Promise<void> {
    const line = { productSkuId: this.sku.id, productName: 'Oxford Shirt', purchasePrice: 300, sellingPrice: PRICE };
    // Every purchase gets a random invoice number, so repeated purchases from the one supplier do
    // not share a number.
    const draft = await this.bridge.purchases.save({
      supplierId: this.supplierId,
      supplierInvoiceNumber: randomUUID(),
      purchaseDate: localDate(),
      items: [{ ...line, quantity }],
    });
    // The id is kept only after verification. A draft left behind by a failure between the two
    // calls is therefore not expected by the audit, which looks for VERIFIED purchases.
    await this.bridge.purchases.changeStatus(draft.id, 'VERIFIED', draft.version);
    this.purchaseIds.push(draft.id);
  }

  async changePrice(sellingPrice: number): Promise<void> {
    const product = await this.bridge.products.getById(this.sku.productId);
    if (product) {
      // Sets the price and the MRP of all the product's SKUs alike and keeps their other fields.
      // The version read with the product goes along with the update.
      const skus = product.skus.map((sku) => ({ ...sku, sellingPrice, mrp: sellingPrice }));
      await this.bridge.products.update(product.id, { ...product, skus }, product.version);
    }
  }

  /** A bill's row of up to three units, as the computer behind that bridge finds them. None when all are sold. */
  async rowFromShelf({ pos }: DesktopBridge): Promise<InventorySubmissionRow | undefined> {
    // Seven units on the shelf give a row of three, one gives a row of one. Nothing is set aside
    // by this lookup, so another computer may find the same units.
    const units = (await pos.getAvailableProductItems(this.sku.id)).slice(0, 3);
    if (units.length === 0) {
      return undefined;
    }
    return {
      lineType: 'INVENTORY',
      productId: this.sku.productId,
      skuId: this.sku.id,
      productItemIds: units.map((unit) => unit.productItemId),
      unitPrice: PRICE,
      originalStockStatus: 'AVAILABLE',
      sellOverride: false,
    };
  }

  async sell(): Promise<void> {
    const row = await this.rowFromShelf(this.bridge);
    if (!row) {
      // With nothing left to sell, this call only restocks 30 units and records no sale. Callers
      // cannot count one sale for each call.
      return this.buy(30);
    }
    const sale = await this.bridge.pos.completeSale({
      items: [row],
      paymentMode: 'CASH',
      receivedAmount: PRICE * row.productItemIds.length,
      cashier: 'Asha',
    });
    this.saleIds.push(sale.invoiceId);
  }
}

/** Looks into a running computer's database: it is whole, its books agree, and nothing answered is missing. */
export function auditDatabase(computer: Computer, answered?: Pick<Trader, 'saleIds' | 'purchaseIds'>): void {
  const idsOf = (sql: string) => new Set(queryAll<{ id: string }>(sql).map((row) => row.id));
  // Opens a second, read-only connection beside the running computer's own. It is set as the
  // shared connection because queryAll and getDatabase take theirs from there.
  setConnection(new Sqlite(path.join(computer.userData, 'database', 'ormida.db'), { readonly: true }));
  try {
    expect(getDatabase().pragma('integrity_check', { simple: true })).toBe('ok');
    checkInvariants();
    const paid = idsOf(`SELECT id FROM sales_invoices WHERE workflow_status = 'COMPLETED'`);
    const verified = idsOf(`SELECT id FROM purchases WHERE status = 'VERIFIED'`);
    // Without answered ids the list falls back to empty and passes, so the audit then covers only
    // the file's integrity and the invariants.
    expect(answered?.saleIds.filter((id) => !paid.has(id)) ?? [], 'lost sales').toEqual([]);
    expect(answered?.purchaseIds.filter((id) => !verified.has(id)) ?? [], 'lost purchases').toEqual([]);
  } finally {
    // Runs after a failed expectation too. The connection is closed first, since getDatabase could
    // not find it once it is unset.
    getDatabase().close();
    setConnection(undefined);
  }
}
