/*
 * Turns a node of the pending tree into label and value pairs for the detail pane. Facts about the
 * receipt or the batch come first, chosen by the kind of node, then the figures that every node
 * has. Facts about the source are read from the node's first job, which stands for the rows
 * grouped under it.
 */
import type { PendingLabelRow } from '#common/labels/job-records';
import { formatAmount } from '#screens/shared/format/amount-pipes';
import { formatDay } from '#screens/shared/format/dates';
import { NO_VALUE } from '#screens/shared/format/numbers';
import type { Fact } from '#screens/shared/ui/fact-list';
import { NO_DATE, remainingCopies } from './pending-item';
import type { PendingNode } from './pending-tree';

/** What the detail pane lists of a node. */
export function pendingFacts(node: PendingNode): Fact[] {
  const count = remainingCopies(node.rows);
  // Stays undefined unless the node is a single item. That is what makes the barcode read
  // 'Multiple items' and keeps the selling price of a correction off the branches above it.
  const job = node.kind === 'item' ? node.first.job : undefined;
  const isCorrection = node.first.sourceType === 'CORRECTION';
  return [
    ...(node.kind === 'group' && !isCorrection ? sourceFacts(node.first.job) : []),
    ...(node.kind === 'batch' ? batchFacts(node) : []),
    ...(job && isCorrection ? [{ label: 'Selling Price', value: formatAmount(job.selling_price, 'exact') }] : []),
    { label: 'Labels', value: count },
    { label: 'Pending Count', value: count },
    { label: 'Barcode', value: job?.barcode || job?.barcode_id || 'Multiple items', code: job !== undefined },
    { label: 'Current Stock', value: 'View Inventory' },
    { label: 'Print Count', value: job?.printed_copies ?? NO_VALUE },
    { label: 'Last Printed', value: job?.printed_at ? formatDay(job.printed_at, 'd MMM yyyy, HH:mm') : 'Not printed' },
  ];
}

function sourceFacts(job: PendingLabelRow): Fact[] {
  const date = job.sourceDate || job.purchaseDate;
  // Without a description this is just 'SL 4'. A null number would read 'SL null', which is why
  // the fact is left out below in that case.
  const line = [`SL ${job.supplier_line_number}`, job.supplier_description].filter(Boolean).join(' · ');
  return [
    { label: 'Purchase Number', value: sourceName(job) ?? 'Unavailable' },
    { label: 'Purchase Date', value: date ? formatDay(date, 'd MMM yyyy') : NO_DATE },
    { label: 'Supplier', value: job.supplierName || 'Not available' },
    { label: 'Source Type', value: (job.sourceType || job.source || 'UNKNOWN').replace('_', ' ') },
    ...(job.supplier_line_number === null ? [] : [{ label: 'Supplier SL', value: line }]),
  ];
}

function batchFacts({ first: { job }, label }: PendingNode): Fact[] {
  return [
    { label: 'Source', value: sourceName(job) ?? label },
    { label: 'Available', value: `${job.batch_available_quantity} / ${job.batch_total_quantity}` },
    { label: 'Purchase Price', value: formatAmount(job.purchase_price, 'exact') },
    { label: 'Selling Price', value: formatAmount(job.selling_price, 'exact') },
  ];
}

/**
 * Returns undefined when nothing names the source, so each caller picks its own fallback:
 * 'Unavailable' for a receipt, the node's label for a batch.
 */
function sourceName({ purchaseNumber, sourceType }: PendingLabelRow): string | undefined {
  return purchaseNumber || (sourceType === 'OPENING_STOCK' ? 'Opening Stock' : undefined);
}
