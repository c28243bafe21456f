/*
 * Gives tests a short way to create products, bring in stock and print its labels on a virtual
 * printer. Everything but reading the print-outs goes through the computer's bridge. An instance
 * comes from open, which prepares the computer and saves the printer first. Stock from
 * openingStock or purchase can then be labelled by printPendingLabels, and printedBarcodes reads
 * what reached the printer's spool folder.
 */
import { expect } from '@playwright/test';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { Product, ProductInput } from '#common/catalogue/product';
import type { PrinterInput } from '#common/labels/printer-records';
import { firstSkuOf, seedOpeningStock, seedProduct } from './catalogue-over-bridge.ts';
import type { Computer } from './computer.ts';
import { barcodesIn, labelPrinterInput } from './printers.ts';
import { setUpComputer } from './sign-in.ts';
import { VirtualPrinterDesk } from './virtual-printer-desk.ts';

interface ProductOptions extends Partial<ProductInput> {
  sizes?: string[];
  color?: string;
  purchasePrice?: number;
  sellingPrice?: number;
}

/** Receives and labels the stock of a running computer through its bridge. */
export class StockRoom {
  readonly printers: VirtualPrinterDesk;
  readonly bridge: DesktopBridge;

  /**
   * Private, so that no room exists for a computer that open has not set up.
   */
  private constructor(computer: Computer) {
    this.bridge = computer.bridge;
    this.printers = new VirtualPrinterDesk(computer.spoolFolder);
  }

  /** Sets the computer up, with the virtual label printer as its default. */
  static async open(computer: Computer, printer: Partial<PrinterInput> = {}): Promise<StockRoom> {
    // Has to come first, since it makes the computer ready for business calls such as saving the
    // printer.
    await setUpComputer(computer);
    await computer.bridge.barcodeCenter.savePrinter(labelPrinterInput(printer));
    return new StockRoom(computer);
  }

  product(productName: string, options: ProductOptions = {}): Promise<Product> {
    const { sizes, color, purchasePrice = 400, sellingPrice = 799, ...fields } = options;
    const prices = { purchasePrice, sellingPrice };
    // Sizes S and M give two variants with the same prices and colour. Without sizes there is one
    // variant that holds only prices, so a colour has effect only together with sizes.
    return seedProduct(this, productName, sizes?.map((size) => ({ ...prices, color, size })) ?? [prices], fields);
  }

  /** Records opening stock on the product's first SKU, and answers its items. */
  async openingStock(product: Product, quantity: number): Promise<{ id: string; barcode: string }[]> {
    await seedOpeningStock(this, firstSkuOf(product), quantity);
    // Reads all batches of the product, so the answer also includes units from earlier stock, not
    // just the quantity added here.
    const batches = await this.bridge.inventory.getStockBatches(product.id);
    return batches.flatMap(({ productItemIds, productItemBarcodes }) =>
      productItemIds.map((itemId, position) => ({ id: itemId, barcode: productItemBarcodes[position] ?? '' })),
    );
  }

  /** Verifies a purchase of that many pieces of every SKU of each product. */
  async purchase(lines: [Product, number][], supplierName = 'Jaipur Prints'): Promise<void> {
    // Creates a supplier on every call, even when the name repeats.
    const supplier = await this.bridge.suppliers.create({ supplierName });
    const items = lines.flatMap(([{ productName, skus }, quantity], position) =>
      skus.map(({ id, purchasePrice, sellingPrice, mrp }) => ({
        productName,
        productSkuId: id,
        supplierLineNumber: position + 1,
        quantity,
        purchasePrice,
        sellingPrice,
        mrp,
      })),
    );
    const purchase = { supplierId: supplier.id, supplierName, purchaseDate: '2026-03-31', items };
    const draft = await this.bridge.purchases.save(purchase);
    // Passes on the version that saving answered, so the draft must be saved first.
    await this.bridge.purchases.changeStatus(draft.id, 'VERIFIED', draft.version);
  }

  async printPendingLabels(): Promise<void> {
    const { barcodeCenter } = this.bridge;
    const pending = await barcodeCenter.getPendingLabels();
    const started = await barcodeCenter.printJobs({ ids: pending.data?.map(({ id }) => id) ?? [] });
    // Gives undefined while there is no execution to read, which the poll treats as not finished
    // yet.
    const statusNow = async () => (await barcodeCenter.getPrintExecution({ id: started.data?.id ?? '' })).data?.status;
    // Waits for the job to complete, so that printedBarcodes can be read straight afterwards. If
    // it never completes, the failure carries the message from starting the job.
    await expect.poll(statusNow, { message: started.message }).toBe('COMPLETED');
  }

  /** The barcode of every label that the printer has received, oldest first. */
  printedBarcodes(): string[] {
    return this.printers.labelJobs().flatMap((job) => barcodesIn(job));
  }
}
