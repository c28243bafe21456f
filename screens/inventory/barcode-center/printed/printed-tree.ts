/*
 * Arranges printed labels in five nested levels, from the receipt through serial number, product
 * and size down to the single label, and words their names and facts. The tree and the detail pane
 * share the helpers for source, serial number and size, so both use the same wording for a label.
 */
import type { PrintedLabelRow } from '#common/labels/job-records';
import { formatDayTime } from '#screens/shared/format/dates';
import { NO_VALUE } from '#screens/shared/format/numbers';
import type { Fact } from '#screens/shared/ui/fact-list';
import { buildTree, type LabelNode, type TreeLevel } from '../tree/label-node';

export type PrintedNode = LabelNode<PrintedLabelRow>;

/**
 * Built while the module loads, which works because the label helpers below are hoisted function
 * declarations; as constants they would not exist yet.
 */
const LEVELS: TreeLevel<PrintedLabelRow>[] = [
  {
    kind: 'group',
    // A purchase is keyed by its id, other stock by type and source, as in 'OPENING_STOCK:s5'.
    // Rows that lack all three share 'STOCK:unknown'.
    keyOf: (row) => row.purchase_id || `${row.source_type || 'STOCK'}:${row.source_id || 'unknown'}`,
    labelOf: purchaseLabel,
  },
  { kind: 'serial', keyOf: serialLabel, labelOf: serialLabel },
  {
    kind: 'product',
    keyOf: (row) => row.product_id || row.product_name || 'product',
    labelOf: (row) => row.product_name || 'Product',
  },
  { kind: 'size', keyOf: sizeLabel, labelOf: sizeLabel },
  { kind: 'item', keyOf: (row) => row.id, labelOf: (row) => row.barcode },
];

export function printedTree(rows: readonly PrintedLabelRow[]): PrintedNode[] {
  return buildTree(rows, LEVELS);
}

/** "Kurta · Blue · M" */
export function printedName({ product_name, model_name, color_name, size_name }: PrintedLabelRow): string {
  return [product_name, model_name, color_name, size_name].filter(Boolean).join(' · ');
}

/** What the detail pane lists of a printed label. */
export function printedFacts(row: PrintedLabelRow): Fact[] {
  return [
    { label: 'Purchase ID', value: sourceName(row) },
    { label: 'Serial Number', value: serialLabel(row) },
    { label: 'Product', value: row.product_name || NO_VALUE },
    { label: 'Model / Color', value: [row.model_name || NO_VALUE, row.color_name].filter(Boolean).join(' · ') },
    { label: 'Size', value: sizeLabel(row) },
    { label: 'Barcode', value: row.barcode, code: true },
    { label: 'Last Printed', value: formatDayTime(row.last_printed_at) },
  ];
}

function purchaseLabel(row: PrintedLabelRow): string {
  // Opening stock has no supplier to miss, so its label leaves the part out instead of reporting
  // it.
  const supplier = row.supplier_name || (row.source_type === 'OPENING_STOCK' ? '' : 'Supplier not available');
  // Without a purchase date the label shows when the row was last printed.
  const date = row.purchase_date || row.last_printed_at;
  return [sourceName(row), supplier, date && formatDayTime(date)].filter(Boolean).join(' · ');
}

function sourceName({ purchase_number, source_type, source_id }: PrintedLabelRow): string {
  return purchase_number || (source_type === 'OPENING_STOCK' ? 'Opening Stock' : source_id) || 'Stock';
}

function serialLabel(row: PrintedLabelRow): string {
  // This text is also the key of the serial level, so labels without a number share one node
  // within their receipt.
  return `SL ${row.supplier_line_number ?? NO_VALUE}`;
}

function sizeLabel(row: PrintedLabelRow): string {
  // As key and label alike, this puts rows without a size together with any whose size is named
  // 'Standard'.
  return row.size_name || 'Standard';
}
