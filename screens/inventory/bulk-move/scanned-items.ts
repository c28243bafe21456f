import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { ItemOrigin } from '../item-origin';
import { ScanField } from '../scan-field';
import { BulkMoveStore } from './bulk-move-store';

@Component({
  selector: 'app-scanned-items',
  imports: [UI_KIT, ItemOrigin, ScanField],
  template: `
    <app-scan-field #scan label="Scan or enter barcode" [accept]="store.addBulkScan" [error]="store.scanError()" />
    <h4 class="om-label">Selected Items ({{ store.bulkSelectedItems().length }})</h4>
    <ul class="om-list om-table-frame om-table-frame--bordered">
      @for (item of store.bulkSelectedItems(); track item.id) {
        <li>
          <strong class="om-code">{{ item.barcode }}</strong>
          <app-item-origin
            class="om-fill"
            [productName]="item.batch.productName"
            [skuLabel]="item.batch.skuLabel"
            [sourceLabel]="item.batch.sourceLabel"
          />
          <button
            appIconButton="x-lg"
            size="sm"
            label="Remove selected item"
            (click)="store.removeScanned(item.id); scan.focus()"
          ></button>
        </li>
      } @empty {
        <li class="empty om-muted">Scan a printed ProductItem label to begin.</li>
      }
    </ul>
  `,
  styles: `
    h4 {
      margin-top: var(--om-space-2);
    }
    ul {
      height: clamp(112px, 100vh - 590px, 224px);
    }
    li {
      padding: var(--om-space-1) var(--om-space-1) var(--om-space-1) var(--om-space-3);
    }
    .empty {
      justify-content: center;
      height: 100%;
    }
  `,
  host: { class: 'om-stack om-gap-2' },
})
export class ScannedItems {
  protected readonly store = inject(BulkMoveStore);
}
