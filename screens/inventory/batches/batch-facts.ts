import { Component, computed, input } from '@angular/core';
import type { StockBatch } from '#common/inventory/stock-records';
import { formatAmount, formatFigure } from '#screens/shared/format/amount-pipes';
import { formatDay } from '#screens/shared/format/dates';
import { NO_VALUE } from '#screens/shared/format/numbers';
import { type Fact, FactList } from '#screens/shared/ui/fact-list';
import { marginText } from './stock-batch';

@Component({
  selector: 'app-batch-facts',
  imports: [FactList],
  template: '<app-fact-list [facts]="facts()" />',
  styles: ':host { --om-column-width: 130px; }',
})
export class BatchFacts {
  readonly batch = input.required<StockBatch>();

  protected readonly facts = computed((): Fact[] => {
    const batch = this.batch();
    return [
      { label: 'Product ID', value: batch.productCode, code: true },
      { label: 'SKU', value: batch.skuCode, code: true },
      { label: 'Category', value: batch.categoryName || NO_VALUE },
      { label: 'Stock Source', value: batch.sourceLabel },
      ...purchaseFacts(batch),
      { label: 'Source Date', value: formatDay(batch.sourceDate) },
      { label: 'Purchase Price', value: formatAmount(batch.purchaseCost, 'exact') },
      { label: 'Selling Price', value: formatAmount(batch.sellingPrice, 'exact') },
      { label: 'Profit / Unit', value: formatAmount(batch.profitPerUnit, 'exact') },
      { label: 'Margin', value: marginText(batch) },
      { label: 'Received', value: formatFigure(batch.receivedQuantity) },
      { label: 'Available', value: formatFigure(batch.availableQuantity) },
      { label: 'Sold', value: formatFigure(batch.soldQuantity) },
    ];
  });
}

function purchaseFacts({ purchaseNumber, supplierName }: StockBatch): Fact[] {
  if (!purchaseNumber) {
    return [];
  }
  return [
    { label: 'Purchase Number', value: purchaseNumber, code: true },
    { label: 'Supplier', value: supplierName || NO_VALUE },
  ];
}
