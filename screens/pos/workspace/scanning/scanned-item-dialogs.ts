import { Component, inject } from '@angular/core';
import type { BarcodeMatch } from '#common/sales/lookup-candidate';
import { otherThan } from '#screens/shared/format/names';
import { formatMoney } from '#screens/shared/format/numbers';
import { type Fact, FactList } from '#screens/shared/ui/fact-list';
import type { Tone } from '#screens/shared/ui/tone';
import { UI_KIT } from '#screens/shared/ui-kit';
import { TypedText } from '../controls/typed-text';
import { Counter } from '../frame/counter';
import { ScannedItems } from './scanned-items';

/** What the till asks about a scanned item before it joins the bill. */
@Component({
  selector: 'app-scanned-item-dialogs',
  imports: [UI_KIT, FactList, TypedText],
  templateUrl: './scanned-item-dialogs.html',
  styles: '.warning { --om-button-fill: var(--om-warning-solid); }',
})
export class ScannedItemDialogs {
  protected readonly items = inject(ScannedItems);
  protected readonly manualItemKey = inject(Counter).shortcutLabel('MANUAL_ITEM');

  protected factsOf(item: BarcodeMatch, tone: Tone): Fact[] {
    return [
      { label: 'Product', value: item.productName },
      { label: 'Variant', value: otherThan(item.variantLabel, item.productName) },
      { label: 'Barcode', value: item.barcode, code: true },
      { label: 'Selling Price', value: formatMoney(item.sellingPrice) },
      { label: 'Status', value: item.itemStatus, tag: tone },
    ];
  }
}
