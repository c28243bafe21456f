/*
 * Prepares the variant table for its template: the editor whose rows are shown, the figure columns
 * and a name for each row. The columns are recomputed from the inputs, so the table itself keeps
 * no state.
 */
import { Component, computed, input } from '@angular/core';
import { NumberInput } from '#screens/shared/ui/number-input';
import { UI_KIT } from '#screens/shared/ui-kit';
import type { VariantEditor } from './variant-editor';
import { namesOf, type VariantColumn, type VariantRow } from './variant-row';

const COLUMNS: readonly { name: VariantColumn; label: string }[] = [
  { name: 'purchasePrice', label: 'Purchase' },
  { name: 'openingQuantity', label: 'Opening qty' },
  { name: 'marginPercent', label: 'Margin %' },
  { name: 'sellingPrice', label: 'Selling' },
  { name: 'mrp', label: 'MRP' },
  { name: 'gstRate', label: 'GST %' },
];

@Component({
  selector: 'app-variant-table',
  imports: [UI_KIT, NumberInput],
  templateUrl: './variant-table.html',
  styles: `
    :host {
      display: block;
      isolation: isolate;
    }
    .figure {
      width: 10%;
      min-width: 84px;
    }
    tbody > tr:first-child {
      background: var(--om-accent-soft);
    }
  `,
  host: { class: 'om-table-frame om-table-frame--bordered' },
})
export class VariantTable {
  readonly variants = input.required<VariantEditor>();
  readonly withOpeningStock = input.required<boolean>();

  /**
   * Opening quantity is the one column that depends on withOpeningStock; the rest stay, in the
   * order of COLUMNS.
   */
  protected readonly columns = computed(() =>
    COLUMNS.filter(({ name }) => name !== 'openingQuantity' || this.withOpeningStock()),
  );

  protected nameOf(row: VariantRow): string {
    // A row without model, color and size, such as the only SKU of a simple product, would
    // otherwise have an empty name.
    return namesOf(row).join(' ') || 'Standard';
  }
}
