/*
 * Configures the product grid: its texts and width, and for each column how a ProductRow becomes a
 * cell. Summary, stock and search text arrive ready-made on the row, while the two price columns
 * look into its first SKU. The search column is hidden and only carries the row's searchIndex.
 */
import type { DataGridColumn, DataGridConfig } from '#screens/shared/data-grid/data-grid-types';
import { formatMoney } from '#screens/shared/format/numbers';
import { type ProductRow, buildVariantTooltip } from './product-row';

export const PRODUCT_GRID: DataGridConfig = {
  gridKey: 'products-grid',
  searchPlaceholder: 'Search name, code, SKU, barcode, model, color, size, brand or category',
  emptyTitle: 'No products found',
  emptyDescription: 'Create your first product to begin purchases and inventory.',
  emptyIcon: 'box-seam',
  minTableWidth: '1048px',
};

export const PRODUCT_COLUMNS: readonly DataGridColumn<ProductRow>[] = [
  { field: 'productCode', header: 'Code', width: '96px', cellClass: () => 'om-code om-muted' },
  { field: 'productName', header: 'Product', minWidth: '172px', cellClass: () => 'om-strong' },
  {
    field: 'productType',
    header: 'Type',
    width: '64px',
    alignment: 'CENTER',
    formatter: (type) => (type === 'VARIANT' ? 'Variant' : 'Simple'),
  },
  {
    field: 'variantSummary',
    header: 'Variants',
    width: 'var(--variants-width)',
    // The cell holds just the short summary, so the tooltip is built from the whole row, which
    // carries the SKUs.
    tooltipFormatter: (_, row) => buildVariantTooltip(row),
  },
  { field: 'searchIndex', header: 'Search', hidden: true },
  {
    field: 'availableStock',
    header: 'Stock',
    width: '96px',
    alignment: 'RIGHT',
    // Null means that the stock has not been read yet and shows as an ellipsis, whereas a real
    // zero shows as "0 in stock".
    formatter: (_, { availableStock }) => (availableStock === null ? '…' : `${availableStock} in stock`),
    // Null and zero are both falsy, so unread and empty stock are muted alike.
    cellClass: (_, { availableStock }) => (availableStock ? '' : 'om-muted'),
  },
  priceColumn('purchasePrice', 'Purchase'),
  priceColumn('sellingPrice', 'Selling'),
  {
    field: 'isReturnable',
    header: 'Return',
    width: '72px',
    alignment: 'CENTER',
    formatter: (allowed) => (allowed ? 'Allowed' : 'Blocked'),
  },
  { field: 'gstRate', header: 'GST', type: 'PERCENT', width: '56px', alignment: 'CENTER' },
  {
    field: 'isActive',
    header: 'Status',
    type: 'STATUS',
    width: '80px',
    alignment: 'CENTER',
    formatter: (isActive) => (isActive ? 'Active' : 'Inactive'),
  },
];

function priceColumn(price: 'purchasePrice' | 'sellingPrice', header: string): DataGridColumn<ProductRow> {
  return {
    field: `skus.0.${price}`,
    header,
    width: '92px',
    alignment: 'RIGHT',
    // Only the first SKU's price is shown, even if other variants are priced differently. A
    // product without SKUs shows a price of zero.
    formatter: (_, { skus }) => formatMoney(skus[0]?.[price] ?? 0),
  };
}
