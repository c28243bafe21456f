import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { NumberInput } from '#screens/shared/ui/number-input';
import type { DraftVariant } from '../../draft/purchase-draft';
import type { ValueField } from '../../draft/variant-values';
import { VariantEditorStore } from './variant-editor-store';

const COLUMNS: { field: ValueField; heading: string; max?: number }[] = [
  { field: 'quantity', heading: 'Qty', max: 999 },
  { field: 'purchasePrice', heading: 'Purchase' },
  { field: 'marginPercent', heading: 'Margin %' },
  { field: 'sellingPrice', heading: 'Selling' },
];

@Component({
  selector: 'app-variant-rows',
  imports: [UI_KIT, NumberInput],
  templateUrl: './variant-rows.html',
  styles: `
    table {
      --om-cell-padding: var(--om-space-1);
    }
    .value {
      width: 128px;
    }
    .actions {
      width: var(--om-space-12);
    }
  `,
  host: { class: 'om-table-frame om-table-frame--bordered' },
})
export class VariantRows {
  protected readonly store = inject(VariantEditorStore);
  protected readonly columns = COLUMNS;

  protected nameOf({ modelName, colorName, sizeName }: DraftVariant): string {
    return [modelName, colorName, sizeName || 'General'].filter(Boolean).join(' / ');
  }
}
