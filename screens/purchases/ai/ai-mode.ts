import { InjectionToken } from '@angular/core';

/** Whether the screen reads a supplier's bill into a purchase, or a stock sheet into opening stock. */
export type AiMode = 'PURCHASE' | 'OPENING_STOCK';

export const AI_MODE = new InjectionToken<AiMode>('AI_MODE');

const PURCHASE_WORDING = {
  eyebrow: 'Procurement · AI assisted',
  heading: 'AI Purchase',
  subheading: 'Import supplier bill items into the current purchase.',
  back: 'Back to Purchase',
  /** As in "2 bill pages". */
  source: 'bill',
  /** As in "2 supplier lines". */
  lines: 'supplier',
  linesCapitalized: 'Supplier',
  uploadHeading: 'Upload supplier bill',
  readyHeading: 'Supplier bill ready',
  upload: 'Upload bill',
  replace: 'Replace bill',
  process: 'Process bill',
  processAdvice: 'Click Process Bill to extract supplier lines.',
  nothingRead: 'OpenAI could not find any purchase lines in the uploaded file.',
  readingFailed: 'The bill could not be processed.',
  region: 'AI purchase items',
  manualSource: 'Manual bill',
  tableFrame: 'Purchase items table',
  table: 'Product, model, color and size purchase tree',
  noRows: 'No supplier lines. Add a line or replace the bill to continue.',
  quantitiesDiffer: 'Variant quantities do not match the supplier-line total. Check the table before adding.',
  handOver: 'Add Items to Purchase',
  handingOver: 'Adding…',
};

export const WORDING: Record<AiMode, typeof PURCHASE_WORDING> = {
  PURCHASE: PURCHASE_WORDING,
  OPENING_STOCK: {
    eyebrow: 'Inventory · AI assisted',
    heading: 'AI Opening Stock',
    subheading: 'Read a stock sheet and add opening quantities directly to products and Barcode Center.',
    back: 'Back to Products',
    source: 'stock',
    lines: 'stock',
    linesCapitalized: 'Stock',
    uploadHeading: 'Upload opening stock',
    readyHeading: 'Opening stock file ready',
    upload: 'Upload stock file',
    replace: 'Replace file',
    process: 'Read Opening Stock',
    processAdvice: 'Click Read Opening Stock to extract stock lines.',
    nothingRead: 'OpenAI could not find any opening-stock lines in the uploaded file.',
    readingFailed: 'The opening-stock file could not be processed.',
    region: 'AI opening stock items',
    manualSource: 'Manual opening stock',
    tableFrame: 'Opening stock items table',
    table: 'Product, model, color and size opening stock tree',
    noRows: 'No stock lines. Add a line or replace the file to continue.',
    quantitiesDiffer: 'Variant quantities do not match the stock-line total. Check the table before applying.',
    handOver: 'Apply Opening Stock',
    handingOver: 'Applying…',
  },
};
