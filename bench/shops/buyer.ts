import type { Master, MasterType } from '#common/catalogue/master';
import type { ProductSku } from '#common/catalogue/product';
import type { Supplier } from '#common/catalogue/supplier';
import { localDate } from '#common/local-date';
import type { Purchase } from '#common/purchases/purchase';
import { SupplierRepository } from '#core/suppliers/supplier-repository';
import { aMaster, aProduct, aSupplier, aVerifiedPurchase } from '#tests/support/catalogue';
import { Dice, inTurn } from '../dice.ts';
import * as words from './vocabulary.ts';

// Taken in turn, so that the totals come out exactly: two SKUs to a product and five units to a SKU.
const SKUS_OF_A_PRODUCT = [1, 2, 3, 1, 4, 2, 1, 2];
const UNITS_OF_A_SKU = [2, 6, 4, 8, 5, 3, 10, 2];

/** What is ordered beyond this follows with the next delivery, and so makes a second batch. */
const LARGEST_FIRST_DELIVERY = 8;

interface OrderLine {
  sku: ProductSku;
  quantity: number;
}

/** Fills the shop: invents products, buys them and pays the suppliers. */
export class Buyer {
  private readonly dice = new Dice();
  private readonly masters = new Map<string, Master>();
  private readonly suppliers: Supplier[];
  private backOrders: OrderLine[] = [];
  private productCount = 0;
  private skuCount = 0;

  constructor(supplierCount: number) {
    this.suppliers = Array.from({ length: supplierCount }, (_, index) => this.newSupplier(index));
  }

  /** One purchase: new products, and what the last delivery left open. The last one leaves nothing open. */
  buy(productCount: number, isLast: boolean): Purchase {
    const ordered = Array.from({ length: productCount }, () => this.newProduct())
      .flat()
      .map((sku) => ({ sku, quantity: inTurn(UNITS_OF_A_SKU, this.skuCount++) }));
    const limit = isLast ? Infinity : LARGEST_FIRST_DELIVERY;
    const delivered = ordered.map(({ sku, quantity }) => ({ sku, quantity: Math.min(quantity, limit) }));
    const lines = [...delivered, ...this.backOrders];
    this.backOrders = ordered
      .filter(({ quantity }) => quantity > limit)
      .map(({ sku, quantity }) => ({ sku, quantity: quantity - limit }));

    const supplier = this.dice.pick(this.suppliers);
    this.payWhatIsOwed(supplier);
    return aVerifiedPurchase({
      supplier,
      lines,
      purchaseDate: localDate(),
      supplierInvoiceNumber: `INV/${1000 + this.productCount}`,
    });
  }

  private newProduct(): ProductSku[] {
    const { dice } = this;
    const skuCount = inTurn(SKUS_OF_A_PRODUCT, this.productCount++);
    const article = dice.pick(words.ARTICLES);
    const styleNumber = 1000 + this.productCount;
    const purchasePrice = dice.between(article.lowestCost, article.lowestCost * 3);
    const sellingPrice = Math.ceil((purchasePrice * dice.between(14, 19)) / 100) * 10 - 1;

    return aProduct({
      productName: `${dice.pick(words.PATTERNS)} ${dice.pick(words.FABRICS)} ${article.name} ${styleNumber}`,
      categoryId: this.masterId('CATEGORY', article.category),
      brandId: this.masterId('BRAND', dice.pick(words.BRANDS)),
      unitId: this.masterId('UNIT', 'Piece'),
      hsnCode: article.hsnCode,
      gstRate: sellingPrice > 1000 ? 12 : 5,
      barcodeMode: article.barcodeMode,
      purchasePrice,
      sellingPrice,
      variants: skuCount > 1 ? this.variantsOf(article, skuCount) : undefined,
    }).skus;
  }

  /** Two sizes to a colour, where the article has sizes. */
  private variantsOf({ sizes }: words.Article, count: number) {
    const firstColor = this.dice.below(words.COLORS.length);
    const firstSize = this.dice.below(Math.max(1, sizes.length - 1));
    const sizesToAColor = Math.min(2, sizes.length);
    return Array.from({ length: count }, (_, index) => ({
      color: inTurn(words.COLORS, firstColor + Math.floor(index / sizesToAColor)),
      size: inTurn(sizes, firstSize + (index % sizesToAColor)),
    }));
  }

  private masterId(masterType: MasterType, name: string): string {
    const master = this.masters.get(name) ?? aMaster(masterType, name);
    this.masters.set(name, master);
    return master.id;
  }

  private newSupplier(index: number): Supplier {
    const family = inTurn(words.SUPPLIER_FAMILIES, index);
    const trade = inTurn(words.SUPPLIER_TRADES, Math.floor(index / words.SUPPLIER_FAMILIES.length));
    return aSupplier({
      supplierName: `${family} ${trade}`,
      city: this.dice.pick(words.SUPPLIER_CITIES),
      phone: String(9_000_000_000 + this.dice.below(1_000_000_000)),
      creditDays: this.dice.pick([15, 30, 45]),
    });
  }

  private payWhatIsOwed({ id: supplierId }: Supplier): void {
    const suppliers = SupplierRepository.getInstance();
    const amount = suppliers.getCurrentBalance(supplierId);
    if (amount > 0) {
      const paymentMode = this.dice.pick(['BANK_TRANSFER', 'UPI', 'CHEQUE']);
      suppliers.createPayment({ supplierId, amount, paymentMode, paymentDate: Date.now() });
    }
  }
}
