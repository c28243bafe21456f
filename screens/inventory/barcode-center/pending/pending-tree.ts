/*
 * Describes the pending tree as lists of levels, each saying how items are keyed, labelled and,
 * for sources, sorted. The group mode picks the lists, and buildTree nests the items by them. In
 * serial mode each source type has its own list, whereas product mode puts the product first and
 * uses one source level for all types.
 */
import { compareText } from '#common/plain-values';
import type { Tone } from '#screens/shared/ui/tone';
import { shortSkuLabel } from '../../short-sku-label';
import { buildTree, type LabelNode, type TreeLevel } from '../tree/label-node';
import { type PendingItem, purchaseGroupLabel } from './pending-item';

export type GroupMode = 'SERIAL' | 'PRODUCT';
export type PendingNode = LabelNode<PendingItem>;
type Level = TreeLevel<PendingItem>;

const SOURCE: Level = {
  kind: 'group',
  name: 'source',
  keyOf: ({ sourceType, sourceId }) => `${sourceType}:${sourceId}`,
  labelOf: ({ sourceLabel }) => sourceLabel,
  // Newest source first; equal times, such as several unknown ones at 0, fall back to the id in
  // descending order.
  compare: (left, right) => right.sourceTimestamp - left.sourceTimestamp || compareText(right.sourceId, left.sourceId),
};

/** Keyed by its label, so that the opening stock entered within one minute shares a group. */
const OPENING_SOURCE: Level = {
  ...SOURCE,
  // Undated stock keeps its own source id as key, because a shared fallback label would merge
  // unrelated receipts.
  keyOf: (item) => (item.sourceTimestamp ? `OPENING_STOCK:${item.sourceLabel}` : SOURCE.keyOf(item)),
};

const PURCHASE_SOURCE: Level = { ...SOURCE, labelOf: purchaseGroupLabel };

const ITEM: Level = {
  kind: 'item',
  // The prefix keeps a job id from being taken for the id of a product item.
  keyOf: ({ job }) => job.product_item_id || `job:${job.id}`,
  labelOf: ({ job }) => job.barcode || job.barcode_id || 'Pending label',
};

const SUPPLIER_LINE: Level = {
  kind: 'batch',
  keyOf: (item) => `${SOURCE.keyOf(item)}:${item.job.supplier_line_number ?? `item:${ITEM.keyOf(item)}`}`,
  labelOf: ({ job, sourceLabel }) =>
    job.supplier_line_number === null ? sourceLabel : `SL ${job.supplier_line_number}`,
};

const PRODUCT: Level = {
  kind: 'product',
  // Products without an id are grouped by name, with a prefix that sets them apart from real ids.
  keyOf: ({ job }) => job.product_id || `unknown:${job.product_name || 'product'}`,
  labelOf: ({ job }) => job.product_name || 'Unnamed Product',
};

const VARIANT: Level = {
  kind: 'variant',
  keyOf: ({ job }) => job.product_sku_id || `unknown:${job.sku_label || 'variant'}`,
  labelOf: ({ job }) =>
    job.sku_label ? shortSkuLabel({ skuLabel: job.sku_label, productName: job.product_name }) : 'Standard',
};

export function pendingTree(items: readonly PendingItem[], mode: GroupMode): PendingNode[] {
  if (mode === 'PRODUCT') {
    return buildTree(items, [PRODUCT, SOURCE, VARIANT, ITEM]);
  }
  const bySource = Object.groupBy(items, ({ sourceType }) => sourceType);
  // The order here is the order on screen: corrections, opening stock, then purchases.
  return [
    ...buildTree(bySource.CORRECTION ?? [], [SOURCE, PRODUCT, VARIANT, ITEM]),
    ...buildTree(bySource.OPENING_STOCK ?? [], [OPENING_SOURCE, PRODUCT, VARIANT, ITEM]),
    ...buildTree(bySource.PURCHASE ?? [], [PURCHASE_SOURCE, SUPPLIER_LINE, PRODUCT, VARIANT, ITEM]),
  ];
}

/**
 * The first match wins. A node with one partly printed job and one failed job reads 'Partial', and
 * 'Printing' needs every job to be printing.
 */
export function nodeStatus({ rows }: PendingNode): { label: string; tone: Tone } {
  if (rows.every(({ job }) => job.status === 'PRINTING')) {
    return { label: 'Printing', tone: 'info' };
  }
  if (rows.some(({ job }) => job.printed_copies > 0)) {
    return { label: 'Partial', tone: 'info' };
  }
  if (rows.some(({ job }) => job.status === 'FAILED')) {
    return { label: 'Failed', tone: 'danger' };
  }
  return { label: 'Pending', tone: 'warning' };
}
