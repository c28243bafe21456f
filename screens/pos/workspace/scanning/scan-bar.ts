import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { KeepInView } from '../controls/keep-in-view';
import { TypedText } from '../controls/typed-text';
import { Counter } from '../frame/counter';
import { TillFocus } from '../frame/till-focus';
import { ProductSearch } from './product-search';
import { ScanFlow } from './scan-flow';

@Component({
  selector: 'app-scan-bar',
  imports: [UI_KIT, KeepInView, TypedText],
  templateUrl: './scan-bar.html',
  styleUrls: ['../layout/scan-field.css', './scan-bar.css'],
})
export class ScanBar {
  private readonly focus = inject(TillFocus);

  protected readonly bill = inject(PosWorkspaceStore).activeSession;
  protected readonly scanning = inject(ScanFlow);
  protected readonly search = inject(ProductSearch);
  protected readonly counter = inject(Counter);

  constructor() {
    this.focus.focusScan();
  }

  protected submit(event: Event): void {
    event.preventDefault();
    void this.scanning.submitScan();
    this.focus.focusScan();
  }
}
