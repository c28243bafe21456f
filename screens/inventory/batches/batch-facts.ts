import { Component, computed, input } from '@angular/core';
import type { StockBatch } from '#common/inventory/stock-records';
import { formatDay } from '#screens/shared/format/dates';
import { formatMoney, formatNumber, NO_VALUE } from '#screens/shared/format/numbers';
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
      { label: 'Purchase Price', value: formatMoney(batch.purchaseCost) },
      { label: 'Selling Price', value: formatMoney(batch.sellingPrice) },
      { label: 'Profit / Unit', value: formatMoney(batch.profitPerUnit) },
      { label: 'Margin', value: marginText(batch) },
      { label: 'Received', value: formatNumber(batch.receivedQuantity) },
      { label: 'Available', value: formatNumber(batch.availableQuantity) },
      { label: 'Sold', value: formatNumber(batch.soldQuantity) },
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
