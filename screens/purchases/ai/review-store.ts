import { computed, inject, Injectable, signal } from '@angular/core';
import { sum } from '#common/plain-values';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { quantityOf } from '../draft/variant-values';
import { PurchaseLists } from '../purchase-lists';
import { AI_MODE, WORDING } from './ai-mode';
import { purchaseMappingIssue } from './rows/mapping-check';
import { createRow, type ReviewRow } from './rows/review-row';

/** The rows under review and their figures, which all parts of the AI screen share. */
@Injectable()
export class ReviewStore {
  private readonly lists = inject(PurchaseLists);

  readonly mode = inject(AI_MODE);
  readonly openingStockMode = this.mode === 'OPENING_STOCK';
  readonly wording = WORDING[this.mode];
  readonly feedback = new Feedback();
  /** A mapping or a new product is being saved. */
  readonly productSaving = new Busy();
  readonly step = signal<'UPLOAD' | 'REVIEW'>('UPLOAD');
  readonly rows = signal<readonly ReviewRow[]>([]);

  /** By row id, for the rows that are not ready. */
  readonly issues = computed(() => {
    const entries = this.rows().flatMap((row): [string, string][] => {
      const issue = purchaseMappingIssue(row, this.lists.product(row.productId), this.mode);
      return issue ? [[row.id, issue]] : [];
    });
    return new Map(entries);
  });
  /** A row without pieces, such as freight, is left out of the hand-over and need not be ready. */
  readonly blockingRows = computed(() => this.rows().filter((row) => row.quantity !== 0 && this.issues().has(row.id)));
  readonly unmappedCount = computed(() => this.blockingRows().length);
  readonly mappedCount = computed(() => this.rows().length - this.issues().size);
  readonly totalQuantity = computed(() => quantityOf(this.rows()));
  readonly purchaseTotal = computed(() => sum(this.rows(), (row) => row.quantity * Math.max(0, row.purchasePrice)));
  readonly allocatedQuantity = computed(() =>
    quantityOf(this.rows().flatMap((row) => (row.valuesBySku ? [...row.valuesBySku.values()] : [row]))),
  );
  readonly allocationDifference = computed(() => this.totalQuantity() - this.allocatedQuantity());
  readonly canConfirm = computed(() => this.unmappedCount() === 0 && this.totalQuantity() > 0);

  row(id: string | null | undefined): ReviewRow | undefined {
    return this.rows().find((row) => row.id === id);
  }

  updateRows(ids: readonly string[], change: (row: ReviewRow) => ReviewRow): void {
    this.rows.update((rows) => rows.map((row) => (ids.includes(row.id) ? change(row) : row)));
  }

  addEmptyRow(): void {
    const sl = Math.max(0, ...this.rows().map((row) => row.supplierLineNumber)) + 1;
    this.rows.update((rows) => [...rows, createRow({ sl, description: '', quantity: 0, purchasePrice: 0 }, [])]);
    this.step.set('REVIEW');
  }
}
