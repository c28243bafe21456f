import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { SaleDetailsStore } from './sale-details-store';

@Component({
  selector: 'app-sale-lines-panel',
  imports: [UI_KIT],
  templateUrl: './sale-lines-panel.html',
  styleUrl: './dense-table.css',
  styles: `
    .variant {
      min-width: 132px;
    }
    .barcodes {
      max-width: clamp(124px, 15cqi, 340px);
    }
  `,
})
export class SaleLinesPanel {
  protected readonly store = inject(SaleDetailsStore);
}
