import { computed, signal } from '@angular/core';
import type { Product, ProductSku } from '#common/catalogue/product';
import { variantCombinations } from '#common/catalogue/variant-combinations';
import { variantKey } from '#common/catalogue/variant-key';
import { compareText } from '#common/plain-values';
import type { Feedback } from '#screens/shared/state/feedback';
import { listByKey, listWithoutSent, type OpenedList, withListChanges } from '#screens/shared/state/changes';
import type { SortDirection } from '#screens/shared/table/sorting';
import { type ChipSource, normalizeMasterName } from './chip-source';
import { MasterChips } from './master-chips';
import { ModelChips } from './model-chips';
import {
  newRow,
  rowOfSku,
  type RowPricing,
  type VariantColumn,
  type VariantRow,
  applyVariantValue,
  withDefaultPricing,
} from './variant-row';

type SortField = 'SIZE' | 'COLOR' | 'MODEL';

const SORT_STEPS: Record<SortField, readonly SortField[]> = {
  SIZE: ['SIZE', 'COLOR', 'MODEL'],
  COLOR: ['COLOR', 'SIZE', 'MODEL'],
  MODEL: ['MODEL', 'COLOR', 'SIZE'],
};

const NO_ROWS: readonly VariantRow[] = [];

/** The chosen models, colors and sizes of the product form, and the rows made of them. */
export class VariantEditor {
  readonly models: ModelChips;
  readonly colors: MasterChips;
  readonly sizes: MasterChips;
  /** In the order they were made, which is the order they are saved in. */
  readonly variantRows = signal(NO_ROWS);
  readonly variantSortField = signal<SortField>('SIZE');
  readonly variantSortDirection = signal<SortDirection>('ASC');
  /** The columns in which the first row's value goes to every row. */
  readonly variantCopyEnabled = signal<Partial<Record<VariantColumn, boolean>>>({});
  readonly sortedVariantRows = computed(() => {
    const sign = this.variantSortDirection() === 'ASC' ? 1 : -1;
    return this.variantRows().toSorted((left, right) => sign * this.compareVariantRows(left, right));
  });

  /** The stored variants before any change of the user's. */
  private openedRows = NO_ROWS;
  /** The same by key, less what a save has sent changed. */
  private untouchedRows: OpenedList<VariantRow> = new Map();
  private rowsAside = NO_ROWS;
  private stockedRows = NO_ROWS;

  constructor(private readonly feedback: Feedback) {
    const clearRows = () => this.clearRows();
    this.models = new ModelChips(clearRows);
    this.colors = new MasterChips('COLOR', feedback, clearRows);
    this.sizes = new MasterChips('SIZE', feedback, clearRows);
  }

  async loadVariantMasters(): Promise<void> {
    try {
      await Promise.all([this.colors.loadMasters(), this.sizes.loadMasters()]);
    } catch (failure) {
      console.error('[Product Form] Unable to load color/size masters.', failure);
    }
  }

  load(skus: readonly ProductSku[], stockedSkuIds: ReadonlySet<string> = new Set()): void {
    this.chips().forEach((chips) => chips.load(skus));
    this.takeStored(skus, stockedSkuIds);
    this.variantRows.set(this.openedRows);
    this.variantCopyEnabled.set({});
  }

  isChanged(): boolean {
    return this.variantRows() !== this.openedRows;
  }

  /** Call it as a save begins. The only SKU of a new simple product is sent without a row of its own. */
  markSent(): void {
    const sent = listWithoutSent(this.untouchedRows, this.variantRows(), keyOf);
    this.untouchedRows = new Map([[variantKey({}), {}], ...sent]);
  }

  /**
   * Shows the variants as they are stored now, with only what the user changed in them. Those that were added elsewhere
   * under the product's rate take the one that it has in the form.
   */
  rebase(stored: Pick<Product, 'skus' | 'gstRate'>, stockedSkuIds: ReadonlySet<string>, gstRate: number): void {
    const [opened, untouched] = [this.openedRows, this.untouchedRows];
    this.takeStored(stored.skus, stockedSkuIds);
    const added = this.openedRows.filter(({ key }) => !untouched.has(key));
    const follows = (row: VariantRow) => added.includes(row) && row.gstRate === stored.gstRate;
    const merged = withListChanges(this.openedRows, untouched, this.variantRows(), keyOf);
    this.variantRows.set(merged.map((row) => (follows(row) ? { ...row, gstRate } : row)));
    const present = [...this.openedRows, ...this.variantRows()];
    this.chips().forEach((chips) => chips.rebase(opened, present, added));
  }

  generateVariants(pricing: RowPricing): void {
    if (this.chips().every((chips) => chips.chosen().length === 0)) {
      this.feedback.refuse('Add at least one model, color or size.');
      return;
    }
    const models = this.models.chosen().map(({ name }) => name);
    const fresh = variantCombinations(models, this.colors.inMasterOrder(), this.sizes.inMasterOrder()).map(
      ({ model, color, size }) =>
        newRow(
          {
            modelName: model,
            colorId: color?.id ?? null,
            colorName: color?.name ?? null,
            sizeId: size?.id ?? null,
            sizeName: size?.name ?? null,
          },
          pricing,
        ),
    );
    // A stocked SKU that lacks a dimension, such as a simple product's only one, is no combination but cannot be dropped.
    const keys = new Set(
      [...fresh, ...this.stockedRows.filter((row) => this.isStillChosen(row))].map(({ key }) => key),
    );
    const rowByKey = new Map([...fresh, ...this.rowsAside, ...this.variantRows()].map((row) => [row.key, row]));
    this.variantRows.set([...keys].flatMap((key) => rowByKey.get(key) ?? []));
    this.feedback.clear();
  }

  updateVariant(key: string, column: VariantColumn, value: number): void {
    const toAll = this.variantCopyEnabled()[column] && this.sortedVariantRows()[0]?.key === key;
    this.variantRows.update((rows) =>
      rows.map((row) => (toAll || row.key === key ? applyVariantValue(row, column, value) : row)),
    );
  }

  replaceGstRate(previous: number, gstRate: number): void {
    this.changeRows((row) => (row.gstRate === previous ? { ...row, gstRate } : row));
  }

  /** Of the rows that are not stored yet, those that followed the rate as it was. */
  followGstRate(previous: number, gstRate: number): void {
    this.changeRows((row) => (!row.skuCode && row.gstRate === previous ? { ...row, gstRate } : row));
  }

  followDefaultPricing(pricing: RowPricing): void {
    this.changeRows((row) => withDefaultPricing(row, pricing));
  }

  setVariantCopyEnabled(column: VariantColumn, copied: boolean): void {
    this.variantCopyEnabled.update((columns) => ({ ...columns, [column]: copied }));
    const [first] = this.sortedVariantRows();
    if (copied && first) {
      this.updateVariant(first.key, column, first[column]);
    }
  }

  toggleVariantSortDirection(): void {
    this.variantSortDirection.update((direction) => (direction === 'ASC' ? 'DESC' : 'ASC'));
  }

  private chips(): ChipSource[] {
    return [this.models, this.colors, this.sizes];
  }

  private takeStored(skus: readonly ProductSku[], stockedSkuIds: ReadonlySet<string>): void {
    this.openedRows = skus.map((sku) => rowOfSku(sku, stockedSkuIds.size > 0));
    this.untouchedRows = listByKey(this.openedRows, keyOf);
    this.rowsAside = this.openedRows;
    this.stockedRows = this.openedRows.filter((_, position) => stockedSkuIds.has(skus[position]?.id ?? ''));
  }

  /** What was typed comes back when the variants are generated again. */
  private clearRows(): void {
    this.rowsAside = [...this.rowsAside, ...this.variantRows()];
    this.variantRows.set([]);
  }

  /** Also the rows aside, which come back when the variants are generated again. */
  private changeRows(change: (row: VariantRow) => VariantRow): void {
    this.rowsAside = this.rowsAside.map(change);
    this.variantRows.update((rows) => rows.map(change));
  }

  private isStillChosen({ modelName, colorId, sizeId }: VariantRow): boolean {
    return (
      (!modelName || this.models.isChosen(normalizeMasterName(modelName))) &&
      (!colorId || this.colors.isChosen(colorId)) &&
      (!sizeId || this.sizes.isChosen(sizeId))
    );
  }

  private compareVariantRows(left: VariantRow, right: VariantRow): number {
    for (const field of SORT_STEPS[this.variantSortField()]) {
      const [first, second] = [this.placeOf(left, field), this.placeOf(right, field)];
      const difference = first.rank - second.rank || compareText(first.name ?? '', second.name ?? '');
      if (difference !== 0) {
        return difference;
      }
    }
    return compareText(left.skuCode ?? '', right.skuCode ?? '');
  }

  private placeOf(row: VariantRow, field: SortField): { rank: number; name: string | null } {
    switch (field) {
      case 'SIZE':
        return { rank: this.sizes.rankOf(row.sizeId), name: row.sizeName };
      case 'COLOR':
        return { rank: this.colors.rankOf(row.colorId), name: row.colorName };
      case 'MODEL':
        return { rank: this.models.rankOf(row.modelName), name: row.modelName };
    }
  }
}

function keyOf({ key }: VariantRow): string {
  return key;
}
