import type { Database } from 'better-sqlite3';
import type { InventorySubmissionRow } from '#common/sales/bill-requests';
import { availableForInventorySql, ownBarcodeSql } from '#core/stock/item-rules';
import { Dice } from '../dice.ts';

export interface ShelvedUnit {
  id: string;
  productId: string;
  productName: string;
  skuId: string;
  unitPrice: number;
  /** Its own, or the one that its SKU shares. */
  barcode: string;
}

/** The units that can be sold: of one purchase, or of the whole shop. */
export function readShelvedUnits(database: Database, purchaseId?: string): ShelvedUnit[] {
  const ofPurchase = `item.product_sku_id IN (SELECT product_sku_id FROM purchase_items WHERE purchase_id = @purchaseId)
                      AND item.source_id = @purchaseId`;
  return database
    .prepare<[object], ShelvedUnit>(
      `SELECT item.id, product.id AS productId, product.product_name AS productName, sku.id AS skuId,
              item.selling_price_snapshot AS unitPrice, COALESCE(own.barcode, sku.barcode_value) AS barcode
       FROM product_items item
       JOIN product_skus sku ON sku.id = item.product_sku_id
       JOIN products product ON product.id = sku.product_id
       LEFT JOIN barcodes own ON ${ownBarcodeSql('own', 'item.id')}
       WHERE ${purchaseId ? ofPurchase : 'TRUE'} AND ${availableForInventorySql('item.id')}
       ORDER BY item.rowid`,
    )
    .all({ purchaseId });
}

/** Each of these makes a line of its own. */
export function unitsWithOwnBarcode(units: ShelvedUnit[]): ShelvedUnit[] {
  return [...Map.groupBy(units, ({ barcode }) => barcode).values()].filter(({ length }) => length === 1).flat();
}

/** What customers choose from. A unit that was taken is not offered again. */
export class Shelf {
  private readonly dice = new Dice();
  private readonly units: ShelvedUnit[];

  constructor(units: ShelvedUnit[] = []) {
    this.units = [...units];
  }

  add(units: ShelvedUnit[]): void {
    this.units.push(...units);
  }

  /** A unit that stays on the shelf. */
  look(): ShelvedUnit {
    return this.dice.pick(this.units);
  }

  take(): ShelvedUnit {
    return this.dice.take(this.units);
  }

  /** The rows of a bill for so many units. */
  takeRows(unitCount: number): InventorySubmissionRow[] {
    return Array.from({ length: unitCount }, () => toBillRow(this.take()));
  }
}

function toBillRow({ id, productId, skuId, unitPrice }: ShelvedUnit): InventorySubmissionRow {
  return {
    lineType: 'INVENTORY',
    productId,
    skuId,
    unitPrice,
    productItemIds: [id],
    originalStockStatus: 'AVAILABLE',
    sellOverride: false,
  };
}
