import { Component, inject } from '@angular/core';
import { isBarcodeMatch, type LookupCandidate, namesOneUnit, offeredPrice } from '#common/sales/lookup-candidate';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { KeepInView } from '../controls/keep-in-view';
import { TypedText } from '../controls/typed-text';
import { Counter } from '../frame/counter';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import { ProductSearch } from './product-search';
import { ScanFlow } from './scan-flow';

@Component({
  selector: 'app-scan-bar',
  imports: [UI_KIT, KeepInView, TypedText],
  templateUrl: './scan-bar.html',
  styleUrls: ['../controls/scan-field.css', './scan-bar.css'],
})
export class ScanBar {
  protected readonly store = inject(PosWorkspaceStore);
  private readonly focus = inject(TillFocus);

  protected readonly bill = this.store.activeSession;
  protected readonly scanning = inject(ScanFlow);
  protected readonly search = inject(ProductSearch);
  protected readonly counter = inject(Counter);
  protected readonly messages = inject(PosMessages);

  constructor() {
    this.focus.focusScan();
  }

  protected priceOf(result: LookupCandidate): number {
    const isOneUnit = isBarcodeMatch(result) && namesOneUnit(result);
    return isOneUnit ? result.sellingPrice : offeredPrice(result, this.store.reservedProductItemIds());
  }

  protected stateOf(result: LookupCandidate): string {
    const state = isBarcodeMatch(result) ? result.itemStatus : null;
    return state && state !== 'AVAILABLE' ? state : `Stock ${result.availableQuantity}`;
  }

  /** Selected, it gives way to the next code, and leaves Space the payment key. */
  protected takeBurst({ target, detail }: CustomEvent<string>): void {
    if (target instanceof HTMLInputElement && /\d/.test(detail)) {
      target.select();
    }
    this.scanning.noteBurst(detail);
  }

  protected submit(event: Event): void {
    event.preventDefault();
    void this.scanning.submitScan();
    this.focus.focusScan();
  }
}
