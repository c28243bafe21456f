import { Component, computed, inject, input } from '@angular/core';
import { AmountPipe, FigurePipe } from '#screens/shared/format/amount-pipes';
import { UI_KIT } from '#screens/shared/ui-kit';
import { NumberInput } from '#screens/shared/ui/number-input';
import type { DraftLine, DraftVariant } from '../../draft/purchase-draft';
import { PurchaseDraftStore } from '../../draft/purchase-draft-store';
import { type ValueField, withTypedValue } from '../../draft/variant-values';
import { PurchaseLists } from '../../purchase-lists';
import { EntryFeedback } from '../entry-feedback';
import { VariantEditorStore } from '../variant-editor/variant-editor-store';
import { ProductSearchStore } from './product-search-store';
import { lineFigures } from './sheet-figures';

const INPUTS: { field: ValueField; label: string; step: string }[] = [
  { field: 'quantity', label: 'Quantity', step: '1' },
  { field: 'purchasePrice', label: 'Purchase price', step: 'any' },
  { field: 'marginPercent', label: 'Margin percentage', step: '0.01' },
  { field: 'sellingPrice', label: 'Selling price', step: 'any' },
];

/** One line of the bill with its child rows. As a component of its own, it alone is drawn again while it is typed in. */
@Component({
  selector: 'tbody[appSheetLine]',
  imports: [UI_KIT, AmountPipe, FigurePipe, NumberInput],
  templateUrl: './sheet-line.html',
  styleUrl: './sheet-line.css',
  host: { '[attr.data-line]': 'serialNumber() + line().productId' },
})
export class SheetLine {
  private readonly drafts = inject(PurchaseDraftStore);
  private readonly lists = inject(PurchaseLists);
  private readonly search = inject(ProductSearchStore);
  private readonly feedback = inject(EntryFeedback);

  readonly line = input.required<DraftLine>();
  readonly position = input.required<number>();

  protected readonly inputs = INPUTS;
  protected readonly variantEditor = inject(VariantEditorStore);
  protected readonly figures = computed(() => lineFigures(this.line()));
  protected readonly serialNumber = computed(() => this.line().supplierLineNumber ?? this.position() + 1);
  protected readonly description = computed(() => this.search.describe(this.lists.product(this.line().productId)));

  protected setSerialNumber(typed: number): void {
    const supplierLineNumber = Math.max(0, Math.floor(typed)) || null;
    this.drafts.patchLine(this.line().id, { supplierLineNumber });
    this.drafts.patchVariants(this.line().id, (variant) => ({ ...variant, supplierLineNumber }));
  }

  protected setValue(field: ValueField, value: number): void {
    this.drafts.patchVariants(this.line().id, (variant) => withTypedValue(variant, field, value));
    this.feedback.clearIf(({ kind }) => kind === 'success');
  }

  protected toggleExpanded(): void {
    this.drafts.patchLine(this.line().id, { expanded: !this.line().expanded });
  }

  protected remove(): void {
    this.drafts.updateLines(this.drafts.lines().filter(({ id }) => id !== this.line().id));
  }

  protected labelOf(variant: DraftVariant): string {
    return variant.skuLabel || `${variant.colorName || 'General'} / ${variant.sizeName || 'General'}`;
  }
}
