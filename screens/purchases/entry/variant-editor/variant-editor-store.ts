import { computed, inject, Injectable, signal } from '@angular/core';
import { sum } from '#common/plain-values';
import { purchaseLineTotal } from '#common/purchases/purchase-totals';
import type { Product, ProductSku } from '#common/catalogue/product';
import { ProductClient } from '#screens/shared/clients/product-client';
import { CHANGED_ELSEWHERE, isConflict, presentAfterConflict } from '#screens/shared/state/record-conflict';
import type { DraftLine, DraftVariant } from '../../draft/purchase-draft';
import { PurchaseDraftStore } from '../../draft/purchase-draft-store';
import { evenShare, quantityOf, type ValueField, withTypedValue } from '../../draft/variant-values';
import { PurchaseLists } from '../../purchase-lists';
import { EntryFeedback } from '../entry-feedback';
import {
  changesFor,
  type ChosenValues,
  chosenValuesOf,
  combinationKey,
  modelNamesOf,
  rowsFor,
  withCurrentSkus,
} from './combinations';
import { comparePurchaseVariants, type VariantDimension } from './variant-order';

interface Editor extends ChosenValues {
  /** Tells this opening from the next, so that a late answer cannot reach a line that was closed meanwhile. */
  opening: symbol;
  lineId: string;
  totalQty: number;
  autoSplit: boolean;
  /** The total was typed after the rows, or read off the bill: they are to be checked against it. */
  isTotalTyped: boolean;
  /** The columns in which the first row's value is copied to all rows. */
  variantCopyEnabled: Partial<Record<ValueField, boolean>>;
  /** What Cancel puts back. */
  originalVariants: DraftVariant[];
  originalKeys: ReadonlySet<string>;
}

/** The variants of one draft line. Every change goes straight into the draft, so that the totals follow. */
@Injectable()
export class VariantEditorStore {
  private readonly client = inject(ProductClient);
  private readonly drafts = inject(PurchaseDraftStore);
  private readonly lists = inject(PurchaseLists);
  private readonly feedback = inject(EntryFeedback);
  private readonly state = signal<Editor | null>(null);
  private variantRefreshChain = Promise.resolve();

  readonly editor = this.state.asReadonly();
  readonly refreshingVariants = signal(false);
  readonly variantSortField = signal<VariantDimension>('SIZE');
  readonly variantSortDirection = signal<'ASC' | 'DESC'>('ASC');

  readonly line = computed(() => this.drafts.lines().find((line) => line.id === this.editor()?.lineId));
  readonly product = computed(() => this.lists.product(this.line()?.productId ?? null));
  readonly editorModelNames = computed(() => modelNamesOf(this.product()?.skus ?? []));
  private readonly rows = computed(() => this.line()?.variants ?? []);
  readonly sortedRows = computed(() => {
    const ascending = this.rows().toSorted(
      comparePurchaseVariants(this.variantSortField(), {
        modelNames: this.editorModelNames(),
        displayOrderOf: (id) => this.lists.master(id)?.displayOrder,
      }),
    );
    return this.variantSortDirection() === 'ASC' ? ascending : ascending.reverse();
  });
  readonly allocatedQty = computed(() => quantityOf(this.rows()));
  readonly remainingQty = computed(() => (this.editor()?.totalQty ?? 0) - this.allocatedQty());
  readonly allocationMatches = computed(() => this.rows().length > 0 && this.remainingQty() === 0);
  readonly hasEmptyRow = computed(() => this.rows().some(({ quantity }) => !quantity));
  readonly editorTotal = computed(() => sum(this.rows(), purchaseLineTotal));

  openVariantEditor({ id, productId, variants }: DraftLine): void {
    const skus = this.lists.product(productId)?.skus ?? [];
    // An earlier failure would take the focus, and with it what is typed for the first fields.
    this.feedback.clear();
    this.state.set({
      ...chosenFor(variants, skus),
      opening: Symbol(),
      lineId: id,
      totalQty: quantityOf(variants),
      autoSplit: false,
      isTotalTyped: variants.some((variant) => variant.supplierDescription !== null),
      variantCopyEnabled: {},
      originalVariants: variants,
      originalKeys: new Set(skus.map(combinationKey)),
    });
  }

  applyEditor(): void {
    if (this.editor()?.totalQty && this.remainingQty() !== 0) {
      const problem = `Allocate all quantity before applying. Remaining: ${this.remainingQty()}.`;
      this.feedback.showError(problem, 'Check variant quantities');
    } else {
      this.closeWith(this.rows());
    }
  }

  isChanged(): boolean {
    return this.rows() !== this.editor()?.originalVariants;
  }

  closeEditor(): void {
    this.closeWith(this.editor()?.originalVariants ?? []);
  }

  /** Ends when the rows match the new choice. */
  choose(values: Partial<ChosenValues>): Promise<void> {
    this.patch(values);
    return this.refreshEditorVariants();
  }

  toggleSortDirection(): void {
    this.variantSortDirection.update((direction) => (direction === 'ASC' ? 'DESC' : 'ASC'));
  }

  updateTotalQty(typed: number): void {
    this.patch({ totalQty: Math.max(0, typed), isTotalTyped: true });
    this.redistributeQuantity();
  }

  toggleAutoSplit(autoSplit: boolean): void {
    this.patch({ autoSplit });
    this.redistributeQuantity();
  }

  updateEditorVariant(rowId: string, field: ValueField, value: number): void {
    if (this.editor()?.variantCopyEnabled[field] && rowId === this.sortedRows()[0]?.id) {
      this.copyEditorValueFromFirst(field, value);
    } else {
      this.editRows(field, (row) => (row.id === rowId ? withTypedValue(row, field, value) : row));
    }
  }

  setVariantCopyEnabled(field: ValueField, enabled: boolean): void {
    this.patch({ variantCopyEnabled: { ...this.editor()?.variantCopyEnabled, [field]: enabled } });
    const [first] = this.sortedRows();
    if (enabled && first) {
      this.copyEditorValueFromFirst(field, first[field]);
    }
  }

  removeEditorVariant(rowId: string): void {
    const rows = this.rows().filter((row) => row.id !== rowId);
    this.setRows(rows);
    // Or the next value that is added would bring it back.
    this.patch(chosenFor(rows, this.product()?.skus ?? []));
    this.redistributeQuantity();
  }

  private copyEditorValueFromFirst(field: ValueField, value: number): void {
    this.editRows(field, (row) => withCopiedValue(row, field, value));
  }

  /** A row that joins takes the values that hold for all. */
  private withCopiedValues(rows: DraftVariant[]): DraftVariant[] {
    const known = new Set(this.rows().map((row) => row.productSkuId));
    const [first] = this.sortedRows();
    const prices = ['purchasePrice', 'marginPercent', 'sellingPrice'] as const;
    const copied = prices.filter((field) => this.editor()?.variantCopyEnabled[field]);
    const joining = (row: DraftVariant) =>
      copied.reduce((copy, field) => withCopiedValue(copy, field, first?.[field] ?? copy[field]), row);
    return rows.map((row) => (known.has(row.productSkuId) ? row : joining(row)));
  }

  private editRows(field: ValueField, edit: (row: DraftVariant) => DraftVariant): void {
    this.setRows(this.rows().map(edit));
    if (field === 'quantity') {
      this.syncEditorQuantityTotal();
    }
  }

  private syncEditorQuantityTotal(): void {
    this.patch({ totalQty: this.allocatedQty(), autoSplit: false, isTotalTyped: false });
  }

  /** In the stored order of the rows, not the displayed one. */
  private redistributeQuantity(): void {
    const editor = this.editor();
    const rows = this.rows();
    if (editor?.autoSplit && rows.length > 0) {
      this.setRows(
        rows.map((row, position) => ({ ...row, quantity: evenShare(editor.totalQty, rows.length, position) })),
      );
    } else if (!editor?.autoSplit && !editor?.isTotalTyped) {
      this.syncEditorQuantityTotal();
    }
  }

  /** Refreshes wait for one another, as each needs the product version that the last one was answered. */
  private refreshEditorVariants(): Promise<void> {
    const opening = this.editor()?.opening;
    this.variantRefreshChain = this.variantRefreshChain.then(() => this.refreshEditorVariantsNow(opening));
    return this.variantRefreshChain;
  }

  private async refreshEditorVariantsNow(opening: symbol | undefined): Promise<void> {
    const chosen = this.editor();
    const held = this.product();
    if (!chosen || chosen.opening !== opening || !held) {
      return;
    }
    this.refreshingVariants.set(true);
    try {
      const changes = changesFor(held, chosen, chosen.originalKeys);
      const product = changes ? await this.client.update(held.id, changes, held.version) : held;
      this.lists.putProduct(product);
      const line = this.line();
      if (line && this.editor()?.opening === opening) {
        this.setRows(this.withCopiedValues(rowsFor(product, chosen, line)));
        this.patch({ originalVariants: withCurrentSkus(product, chosen.originalVariants) });
        this.redistributeQuantity();
      }
    } catch (failure) {
      await this.takeBackChoice(failure, held, opening);
      const advice = isConflict(failure) ? CHANGED_ELSEWHERE : undefined;
      this.feedback.showError(failure, 'Product variants could not be updated', advice);
    } finally {
      this.refreshingVariants.set(false);
    }
  }

  /** The rows stay as they are, so the choice goes back to them and can be made again. */
  private async takeBackChoice(failure: unknown, held: Product, opening: symbol | undefined): Promise<void> {
    const present = (await presentAfterConflict(failure, () => this.client.getById(held.id))) ?? held;
    this.lists.putProduct(present);
    const editor = this.editor();
    if (editor && editor.opening === opening) {
      const heldKeys = new Set(held.skus.map(combinationKey));
      const addedElsewhere = present.skus.map(combinationKey).filter((key) => !heldKeys.has(key));
      this.patch({
        ...chosenFor(this.rows(), present.skus),
        originalKeys: new Set([...editor.originalKeys, ...addedElsewhere]),
      });
    }
  }

  private closeWith(variants: DraftVariant[]): void {
    this.patchLine({ variants, expanded: false });
    this.state.set(null);
  }

  private setRows(variants: DraftVariant[]): void {
    this.patchLine({ variants });
  }

  private patchLine(fields: Partial<DraftLine>): void {
    const line = this.line();
    if (line) {
      this.drafts.patchLine(line.id, fields);
    }
  }

  private patch(fields: Partial<Editor>): void {
    this.state.update((editor) => editor && { ...editor, ...fields });
  }
}

/** The values of the SKUs that a line has rows for. */
function chosenFor(rows: readonly DraftVariant[], skus: readonly ProductSku[]): ChosenValues {
  return chosenValuesOf(skus.filter((sku) => rows.some((row) => row.productSkuId === sku.id)));
}

function withCopiedValue(row: DraftVariant, field: ValueField, value: number): DraftVariant {
  // A margin is rounded, so calculating with it could change the price that it belongs to.
  if (field === 'marginPercent' && row[field] === value) {
    return row;
  }
  const hasNoMargin = field === 'sellingPrice' && row.purchasePrice <= 0;
  return withTypedValue(hasNoMargin ? { ...row, marginPercent: 0 } : row, field, value);
}
