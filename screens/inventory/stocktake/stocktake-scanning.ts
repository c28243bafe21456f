import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { ItemOrigin } from '../item-origin';
import { ScanField } from '../scan-field';
import { StocktakeStore } from './stocktake-store';

@Component({
  selector: 'app-stocktake-scanning',
  imports: [UI_KIT, ItemOrigin, ScanField],
  templateUrl: './stocktake-scanning.html',
  styles: `
    h3 {
      font-size: inherit;
      font-weight: inherit;
      color: inherit;
    }
    /* These always fit, and every clipped cell adds to the painting of a scan. */
    td:is(.om-num, .om-right) {
      overflow: visible;
    }
  `,
  host: { class: 'om-stack' },
})
export class StocktakeScanning {
  protected readonly store = inject(StocktakeStore);
}
