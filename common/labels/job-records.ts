export const LABEL_JOB_STATUSES = ['PENDING', 'PRINTING', 'PRINTED', 'FAILED', 'CANCELLED'] as const;
export type LabelJobStatus = (typeof LABEL_JOB_STATUSES)[number];

export type LabelJobSource = 'MANUAL' | 'OPENING_STOCK' | 'PURCHASE' | 'LEGACY_REPAIR' | 'REPRINT' | 'SHARED_LABEL';

/** The reason on the job of a label that replaces one which a change of price or variant made wrong. */
export const CORRECTION_REASON = 'PRICE_OR_ITEM_CORRECTION';

/** One queued label of a physical item, with the copies wanted and the copies the printer has accepted. */
export interface LabelJobRow {
  id: string;
  job_code: string;
  barcode_id: string;
  product_item_id: string;
  /** "UNRESOLVED" until a print run of this database's own computer binds the job; likewise `printer_id`. */
  template_id: string;
  printer_id: string;
  label_profile_id: string | null;
  requested_copies: number;
  printed_copies: number;
  remaining_copies: number;
  status: LabelJobStatus;
  requested_by: string | null;
  requested_at: number;
  printed_at: number | null;
  last_attempt_at: number | null;
  failure_message: string | null;
  source: LabelJobSource;
  source_reference: string | null;
  reprint_reason: string | null;
  reprint_notes: string | null;
  /** Printed in place of the barcode row's value. */
  barcode_override: string | null;
  spooler_job_id: number | null;
  zpl_batch_id: string | null;
}

export interface LabelJobInput {
  barcodeId: string;
  productItemId: string;
  templateId: string;
  copies: number;
  printerId?: string;
  requestedBy?: string | null;
}

export type UnboundLabelJobInput = Omit<LabelJobInput, 'templateId' | 'printerId'>;

export interface SharedLabelJobInput extends UnboundLabelJobInput {
  poolId: string;
  scanCode: string;
  /** True when the pool's labels have been printed before. */
  reprint: boolean;
}

export interface ReprintRequest {
  /** The job whose label is duplicated. */
  id: string;
  /** The unit to label, among those that share the job's barcode. It decides the price. */
  productItemId?: string;
  reason: string;
  requestedBy?: string | null;
  copies?: number;
  notes?: string | null;
}

export interface QueueSummaryRow {
  status: LabelJobStatus;
  count: number;
  labels: number;
}

interface LabelledItem {
  product_id: string;
  product_code: string;
  product_name: string;
  product_sku_id: string;
  sku_code: string;
  sku_label: string;
  item_code: string;
  source_line_id: string | null;
  purchase_id: string | null;
  purchase_number: string | null;
  purchase_date: string | null;
  supplier_name: string | null;
  supplier_line_number: number | null;
  supplier_description: string | null;
}

/** A first or a corrected label that still waits to be printed. The camel-case members repeat their column-style twins. */
export interface PendingLabelRow extends LabelJobRow, LabelledItem {
  barcode: string | null;
  category_name: string | null;
  brand_name: string | null;
  ai_confidence: number | null;
  purchase_price: number;
  selling_price: number;
  batch_total_quantity: number;
  batch_available_quantity: number;
  supplier_id: string | null;
  source_type: LabelJobSource;
  source_reference_id: string | null;
  source_reference_no: string | null;
  /** A purchase's date as YYYY-MM-DD; a time for every other source. */
  source_date: string | number | null;
  source_timestamp: number;
  sourceType: LabelJobSource;
  sourceReferenceId: string | null;
  sourceReferenceNo: string | null;
  sourceDate: string | number | null;
  sourceTimestamp: number;
  purchaseId: string | null;
  purchaseNumber: string | null;
  purchaseDate: string | null;
  supplierId: string | null;
  supplierName: string | null;
}

/** A barcode whose first label has been printed. */
export interface PrintedLabelRow extends LabelledItem {
  id: string;
  barcode: string;
  product_item_id: string;
  barcode_type: string;
  is_primary: number;
  status: string;
  created_at: number;
  original_print_job_id: string;
  last_printed_at: number;
  original_print_copies: number;
  source_type: LabelJobSource;
  source_id: string | null;
  model_name: string | null;
  color_name: string | null;
  size_name: string | null;
}

/** The search among printed labels lists the first so many. */
export const MOST_FOUND_LABELS = 2000;

/** The history lists the newest so many prints, of all or of those that a search finds. */
export const MOST_LISTED_PRINTS = 5000;

export interface PrintHistoryRow {
  id: string;
  print_job_id: string;
  barcode_id: string;
  barcode: string | null;
  product_item_id: string | null;
  template_id: string;
  printer_id: string;
  copies: number;
  printed_by: string | null;
  printed_at: number;
  source: LabelJobSource | 'PRINT' | null;
  reason: string | null;
  success: number;
  failure_message: string | null;
  is_reprint: number;
  execution_id: string | null;
  batch_number: number | null;
  requested: number | null;
  remaining: number | null;
  started_at: number | null;
  completed_at: number | null;
  cancelled_at: number | null;
  paused_at: number | null;
  error_code: string | null;
  /** Only in the whole history. */
  product_name?: string | null;
}
