import { computed, signal } from '@angular/core';
import type { ProductSku } from '#common/catalogue/product';
import { variantCombinations } from '#common/catalogue/variant-combinations';
import type { Feedback } from '#screens/shared/state/feedback';
import type { SortDirection } from '#screens/shared/table/sorting';
import { choicesOfSkus, naturalOrder } from '../shared/variant-choices';
import { normalizeMasterName } from './chip-source';
import { MasterChips } from './master-chips';
import { ModelChips } from './model-chips';
import { newRow, rowOfSku, type RowPricing, type VariantColumn, type VariantRow, withValue } from './variant-row';

type SortField = 'SIZE' | 'COLOR' | 'MODEL';

const SORT_STEPS: Record<SortField, readonly SortField[]> = {
  SIZE: ['SIZE', 'COLOR', 'MODEL'],
  COLOR: ['COLOR', 'SIZE', 'MODEL'],
  MODEL: ['MODEL', 'COLOR', 'SIZE'],
};

/** The chosen models, colors and sizes of the product form, and the rows made of them. */
export class VariantEditor {
  readonly models: ModelChips;
  readonly colors: MasterChips;
  readonly sizes: MasterChips;
  /** In the order they were made, which is the order they are saved in. */
  readonly rows = signal<readonly VariantRow[]>([]);
  readonly sortField = signal<SortField>('SIZE');
  readonly sortDirection = signal<SortDirection>('ASC');
  /** The columns in which the first row's value goes to every row. */
  readonly copiedColumns = signal<Partial<Record<VariantColumn, boolean>>>({});
  readonly sortedRows = computed(() => {
    const sign = this.sortDirection() === 'ASC' ? 1 : -1;
    return this.rows().toSorted((left, right) => sign * this.compare(left, right));
  });

  private storedRows: readonly VariantRow[] = [];
  private stockedRows: readonly VariantRow[] = [];

  constructor(private readonly feedback: Feedback) {
    const clearRows = () => this.rows.set([]);
    this.models = new ModelChips(clearRows);
    this.colors = new MasterChips('COLOR', feedback, clearRows);
    this.sizes = new MasterChips('SIZE', feedback, clearRows);
  }

  async loadMasters(): Promise<void> {
    try {
      await Promise.all([this.colors.loadMasters(), this.sizes.loadMasters()]);
    } catch (failure) {
      console.error('[Product Form] Unable to load color/size masters.', failure);
    }
  }

  load(skus: readonly ProductSku[], stockedSkuIds: ReadonlySet<string> = new Set()): void {
    this.models.load(skus);
    this.colors.reset(choicesOfSkus(skus, 'COLOR'));
    this.sizes.reset(choicesOfSkus(skus, 'SIZE'));
    this.storedRows = skus.map(rowOfSku);
    this.stockedRows = skus.filter(({ id }) => stockedSkuIds.has(id)).map(rowOfSku);
    this.rows.set(this.storedRows);
    this.copiedColumns.set({});
  }

  generate(pricing: RowPricing): void {
    if ([this.models, this.colors, this.sizes].every((chips) => chips.chosen().length === 0)) {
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
    const rowByKey = new Map([...fresh, ...this.storedRows, ...this.rows()].map((row) => [row.key, row]));
    this.rows.set([...keys].flatMap((key) => rowByKey.get(key) ?? []));
    this.feedback.clear();
  }

  update(key: string, column: VariantColumn, value: number): void {
    const toAll = this.copiedColumns()[column] && this.sortedRows()[0]?.key === key;
    this.rows.update((rows) => rows.map((row) => (toAll || row.key === key ? withValue(row, column, value) : row)));
  }

  setCopied(column: VariantColumn, copied: boolean): void {
    this.copiedColumns.update((columns) => ({ ...columns, [column]: copied }));
    const [first] = this.sortedRows();
    if (copied && first) {
      this.update(first.key, column, first[column]);
    }
  }

  toggleSortDirection(): void {
    this.sortDirection.update((direction) => (direction === 'ASC' ? 'DESC' : 'ASC'));
  }

  private isStillChosen({ modelName, colorId, sizeId }: VariantRow): boolean {
    return (
      (!modelName || this.models.isChosen(normalizeMasterName(modelName))) &&
      (!colorId || this.colors.isChosen(colorId)) &&
      (!sizeId || this.sizes.isChosen(sizeId))
    );
  }

  private compare(left: VariantRow, right: VariantRow): number {
    for (const field of SORT_STEPS[this.sortField()]) {
      const [first, second] = [this.placeOf(left, field), this.placeOf(right, field)];
      const difference = first.rank - second.rank || naturalOrder.compare(first.name ?? '', second.name ?? '');
      if (difference !== 0) {
        return difference;
      }
    }
    return naturalOrder.compare(left.skuCode ?? '', right.skuCode ?? '');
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
