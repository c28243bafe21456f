import { Component, inject } from '@angular/core';
import { AmountPipe, FigurePipe } from '#screens/shared/format/amount-pipes';
import { UI_KIT } from '#screens/shared/ui-kit';
import { InventoryStore } from '../inventory-store';
import { shortSkuLabel } from '../short-sku-label';
import type { BatchSortField } from './batch-order';
import { batchKey, marginText, sourceTypeLabel, stockStatus } from './stock-batch';

/** The supplier and the variant take most of what a wider window adds. */
const COLUMNS: { field: BatchSortField; header: string; width?: string; numeric?: boolean }[] = [
  { field: 'product', header: 'Product' },
  { field: 'type', header: 'Type', width: '106px' },
  { field: 'date', header: 'Date & Time', width: '96px' },
  { field: 'supplier', header: 'Supplier', width: 'max(117px, 25cqw - 165px)' },
  { field: 'variant', header: 'Variant', width: 'max(88px, 20cqw - 150px)' },
  { field: 'available', header: 'Available', width: '80px', numeric: true },
  { field: 'purchasePrice', header: 'Purchase Price', width: '86px', numeric: true },
  { field: 'sellingPrice', header: 'Selling Price', width: '86px', numeric: true },
  { field: 'margin', header: 'Margin %', width: '82px', numeric: true },
  { field: 'profit', header: 'Profit Value', width: '100px', numeric: true },
  { field: 'status', header: 'Status', width: '110px' },
];

@Component({
  selector: 'app-batch-table',
  imports: [UI_KIT, AmountPipe, FigurePipe],
  templateUrl: './batch-table.html',
  styles: `
    th,
    td {
      --om-cell-padding: 0 5px;
    }
    th {
      height: 40px;
      line-height: 1.2;
      white-space: normal;
    }
    .two-lines {
      display: -webkit-box;
      overflow: hidden;
      line-height: 1.3;
      white-space: normal;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
    small {
      font-size: var(--om-text-xs);
      letter-spacing: -0.03em;
    }
    td:first-child div {
      font-weight: 500;
    }
  `,
  host: { class: 'om-stack' },
})
export class BatchTable {
  protected readonly store = inject(InventoryStore);
  protected readonly columns = COLUMNS;
  protected readonly rows = this.store.visibleRows;
  protected readonly keyOf = batchKey;
  protected readonly marginOf = marginText;
  protected readonly statusOf = stockStatus;
  protected readonly typeOf = sourceTypeLabel;
  protected readonly variantOf = shortSkuLabel;
}
