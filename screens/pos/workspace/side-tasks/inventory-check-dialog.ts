import { Component, inject } from '@angular/core';
import type { BarcodeMatch } from '#common/sales/lookup-candidate';
import { otherThan } from '#screens/shared/format/names';
import { formatMoney } from '#screens/shared/format/numbers';
import { type Fact, FactList } from '#screens/shared/ui/fact-list';
import { UI_KIT } from '#screens/shared/ui-kit';
import { TypedText } from '../controls/typed-text';
import { InventoryCheck } from './inventory-check';

@Component({
  selector: 'app-inventory-check-dialog',
  imports: [UI_KIT, FactList, TypedText],
  templateUrl: './inventory-check-dialog.html',
})
export class InventoryCheckDialog {
  protected readonly check = inject(InventoryCheck);

  protected factsOf({ itemStatus, ...item }: BarcodeMatch): Fact[] {
    const isSellable = !itemStatus || itemStatus === 'AVAILABLE';
    return [
      { label: 'Product', value: item.productName },
      { label: 'Variant', value: otherThan(item.variantLabel, item.productName) || 'Standard' },
      { label: 'Barcode', value: item.barcode, code: true },
      { label: 'Item Status', value: itemStatus ?? 'SHARED BARCODE', tag: isSellable ? 'success' : 'warning' },
      { label: 'Available Qty', value: item.availableQuantity },
      { label: 'Selling', value: formatMoney(item.sellingPrice), total: true },
    ];
  }
}
