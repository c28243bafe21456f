import { Component, computed, inject, input } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { CatalogueRights } from '../../shared/catalogue-rights';
import { StockActions } from './stock-actions';
import { StockCorrections } from './stock-corrections';
import { availableItems, barcodesOf, barcodeSummary, isExpandable, PRICE_NAMES, type StockGroup } from './stock-nodes';
import { StockTreeStore } from './stock-tree-store';

/** The sizes of one color, each with its available items below it while it is open. */
@Component({
  selector: 'app-size-table',
  imports: [UI_KIT, StockActions],
  templateUrl: './size-table.html',
  styleUrl: './size-table.css',
})
export class SizeTable {
  readonly modelName = input.required<string>();
  readonly color = input.required<StockGroup>();

  protected readonly tree = inject(StockTreeStore);
  protected readonly corrections = inject(StockCorrections);
  protected readonly rights = inject(CatalogueRights);
  protected readonly priceNames = PRICE_NAMES;
  protected readonly sizes = computed(() =>
    this.color().variants.map((variant) => ({
      variant,
      items: availableItems(variant),
      expandable: isExpandable(variant),
      barcodeSummary: barcodeSummary(variant),
      barcodeTooltip: barcodesOf(variant).join('\n') || 'No barcode',
      holdsFocusedItem: variant.items.some(({ id }) => id === this.tree.focusedPhysicalItemId()),
    })),
  );
}
