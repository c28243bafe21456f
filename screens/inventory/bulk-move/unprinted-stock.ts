import { Component, inject } from '@angular/core';
import { AmountPipe } from '#screens/shared/format/amount-pipes';
import { batchKey } from '../batches/stock-batch';
import { shortSkuLabel } from '../short-sku-label';
import { BulkMoveStore } from './bulk-move-store';

@Component({
  selector: 'app-unprinted-stock',
  imports: [AmountPipe],
  templateUrl: './unprinted-stock.html',
  styles: `
    :host {
      display: block;
      max-height: clamp(200px, 100vh - 480px, 340px);
    }
    input {
      width: 80px;
    }
  `,
  host: { class: 'om-table-frame om-table-frame--bordered' },
})
export class UnprintedStock {
  protected readonly store = inject(BulkMoveStore);
  protected readonly keyOf = batchKey;
  protected readonly variantOf = shortSkuLabel;
}
