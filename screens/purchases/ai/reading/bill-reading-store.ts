import { computed, inject, Injectable, signal } from '@angular/core';
import { localDate } from '#common/local-date';
import type { AiBillExtraction, AiModelChoice } from '#common/purchases/ai-bill';
import { desktopBridge, requireGroup } from '#screens/shared/clients/desktop-bridge';
import { sameName } from '#screens/shared/format/names';
import { countOf } from '#screens/shared/format/numbers';
import { LatestRequest } from '#screens/shared/state/latest-request';
import type { AiPurchaseItems } from '../../draft/purchase-draft-store';
import { PurchaseLists } from '../../purchase-lists';
import { ReviewStore } from '../review-store';
import { createRow, type ReviewRow } from '../rows/review-row';
import { StructureTableStore } from '../table/structure-table-store';
import { isTextFile, textOf, toBillFile } from './bill-files';
import { rowOfAiLine, wordingOf } from './bill-matching';
import { EXPECTED_COLUMNS, importText } from './text-bill';

const READER_MISSING = 'OpenAI desktop integration is unavailable. Restart the desktop app after updating it.';

interface Reading {
  rows: ReviewRow[];
  status: string;
  bill?: AiBillExtraction;
  remarks?: string[];
}

/** The chosen files, and their way into review rows: as text on the screen, or through the AI service. */
@Injectable()
export class BillReadingStore {
  private readonly lists = inject(PurchaseLists);
  private readonly review = inject(ReviewStore);
  private readonly table = inject(StructureTableStore);
  private readonly wording = this.review.wording;
  private readonly reading = new LatestRequest();
  private loaded = Promise.resolve(false);

  readonly hasKey = signal(false);
  readonly aiModelChoice = signal<AiModelChoice>('AUTO');
  readonly selectedFiles = signal<readonly File[]>([]);
  readonly sourceStatus = signal('');
  /** On the lines of the text files that were not taken, or not whole. */
  readonly remarks = signal<readonly string[]>([]);
  readonly processing = this.reading.pending;
  readonly billHeader = signal<Omit<AiPurchaseItems, 'notes' | 'lines'>>({
    supplierId: null,
    supplierName: '',
    supplierInvoiceNumber: '',
    purchaseDate: localDate(),
  });
  readonly sourceFileName = computed(() => {
    const files = this.selectedFiles();
    return files.length > 1 ? `${files.length} ${this.wording.source} pages` : (files[0]?.name ?? '');
  });
  readonly needsKey = computed(() => !this.hasKey() && !this.selectedFiles().every(isTextFile));

  async start(): Promise<void> {
    this.loaded = this.review.feedback.attempt('Desktop data could not be loaded.', () => this.loadLists());
    await this.loaded;
    const status = await desktopBridge()
      ?.aiPurchase.getStatus()
      .catch(() => undefined);
    this.hasKey.set(status?.hasKey ?? false);
  }

  onBillSelected(files: readonly File[]): void {
    if (files.length === 0) {
      return;
    }
    this.setFiles(files, `${countOf(files.length, 'file')} attached. ${this.wording.processAdvice}`);
    this.review.feedback.clear();
    this.review.rows.set([]);
    this.review.step.set('UPLOAD');
  }

  removeSelectedFile(position: number): void {
    const files = this.selectedFiles().toSpliced(position, 1);
    this.setFiles(files, files.length > 0 ? `${countOf(files.length, 'file')} attached.` : '');
  }

  async processBill(): Promise<void> {
    const files = this.selectedFiles();
    const { source, readingFailed } = this.wording;
    if (files.length === 0 || this.processing()) {
      return;
    }
    this.table.resetStructureTable();
    this.review.feedback.clear();
    this.sourceStatus.set(`Processing ${countOf(files.length, `${source} page`)} with OpenAI…`);
    await this.reading.run(
      async () => {
        await this.requireLists();
        return files.every(isTextFile) ? this.readAsText(files) : this.readByAi(files);
      },
      (reading) => this.show(reading),
      (failure) => {
        this.sourceStatus.set(`${countOf(files.length, `${source} file`)} attached.`);
        this.review.feedback.fail(failure, readingFailed);
      },
    );
  }

  private loadLists(): Promise<void> {
    return this.lists.load(['CATEGORY', 'UNIT', 'COLOR', 'SIZE'], !this.review.openingStockMode);
  }

  /** Without the lists, hardly a line of the bill would find its product. */
  private async requireLists(): Promise<void> {
    if (!(await this.loaded)) {
      await this.loadLists();
      this.loaded = Promise.resolve(true);
    }
  }

  /** A reading that is still on its way belongs to the earlier files, and is dropped. */
  private setFiles(files: readonly File[], status: string): void {
    this.reading.cancel();
    this.selectedFiles.set(files);
    this.remarks.set([]);
    this.sourceStatus.set(status);
    this.table.resetStructureTable();
  }

  private async readAsText(files: readonly File[]): Promise<Reading> {
    const bills = await Promise.all(
      files.map(async (file) => ({ file, ...importText(await textOf(file), file.name) })),
    );
    const lines = bills.flatMap((bill) => bill.lines);
    await this.lists.addProductsNamedIn(lines.map((line) => line.description));
    return {
      rows: lines.map((line) => createRow(line, this.lists.activeProducts())),
      status: `Processed ${lines.length} ${this.wording.lines} lines.`,
      remarks: bills.flatMap(({ file, remarks }) =>
        remarks.map((remark) => (files.length > 1 ? `${file.name}: ${remark}` : remark)),
      ),
    };
  }

  private async readByAi(files: readonly File[]): Promise<Reading> {
    const masters = { colorNames: this.lists.masterNames('COLOR'), sizeNames: this.lists.masterNames('SIZE') };
    const bill = await requireGroup('aiPurchase', READER_MISSING).extract({
      files: await Promise.all(files.map(toBillFile)),
      productNames: this.lists.activeProducts().map((product) => product.productName),
      ...masters,
      modelChoice: this.aiModelChoice(),
    });
    await this.lists.addProductsNamedIn(bill.lines.map(wordingOf));
    if (bill.supplierName && !this.review.openingStockMode) {
      await this.lists.addSuppliersFoundBy(bill.supplierName);
    }
    const rows = bill.lines.map((line) => rowOfAiLine(line, { products: this.lists.activeProducts(), ...masters }));
    if (rows.length === 0) {
      throw new Error(this.wording.nothingRead);
    }
    const origin = countOf(files.length, 'page') + (bill.usedModel ? ` using ${bill.usedModel}` : '');
    return { rows, bill, status: `OpenAI extracted ${rows.length} ${this.wording.lines} lines from ${origin}.` };
  }

  private show({ rows, status, bill, remarks = [] }: Reading): void {
    const { lines } = this.wording;
    this.remarks.set(remarks);
    if (rows.length === 0) {
      throw new Error(`No valid ${lines} lines were found. ${EXPECTED_COLUMNS}`);
    }
    if (bill && !this.review.openingStockMode) {
      this.takeHeader(bill);
    }
    this.sourceStatus.set(status);
    this.review.rows.set(rows);
    this.review.step.set('REVIEW');
  }

  /** The first supplier and invoice number that were read stay; a later date replaces an earlier one. */
  private takeHeader(bill: AiBillExtraction): void {
    const supplier = this.lists.suppliers().find(({ supplierName }) => sameName(supplierName, bill.supplierName));
    this.billHeader.update((held) => ({
      supplierId: held.supplierId ?? supplier?.id ?? null,
      supplierName: held.supplierName || (supplier?.supplierName ?? ''),
      supplierInvoiceNumber: held.supplierInvoiceNumber || bill.invoiceNumber,
      purchaseDate: /^\d{4}-\d{2}-\d{2}$/.test(bill.purchaseDate) ? bill.purchaseDate : held.purchaseDate,
    }));
  }
}
