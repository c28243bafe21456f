/*
 * Says what can be erased and works out how far a request really reaches. An unchecked list of
 * codes is first cut down to the known ones, then widened along bringsIn, whose links name the
 * other rows that have to go too. The same table of facts gives the preview its labels and the
 * tables to count.
 */
import { ERASE_CATEGORIES, type EraseCategory } from '#common/database/erase';
import { isOneOf } from '#common/plain-values';

interface CategoryFacts {
  label: string;
  /** The tables whose rows the preview counts. */
  counted: string[];
  /** The categories whose rows cannot stay without this one's. */
  bringsIn?: EraseCategory[];
}

export const CATEGORY_FACTS: Record<EraseCategory, CategoryFacts> = {
  PRODUCTS: {
    label: 'Products',
    counted: ['products'],
    bringsIn: ['PURCHASES', 'INVENTORY', 'BARCODE_DATA', 'SALES', 'EXCHANGES'],
  },
  SUPPLIERS: { label: 'Suppliers', counted: ['suppliers'], bringsIn: ['PURCHASES'] },
  PURCHASES: {
    label: 'Purchases',
    counted: ['purchases'],
    bringsIn: ['INVENTORY', 'BARCODE_DATA', 'SALES', 'EXCHANGES'],
  },
  INVENTORY: {
    label: 'Inventory / Stock',
    counted: ['inventory_stock_movements', 'product_items'],
    bringsIn: ['BARCODE_DATA', 'SALES', 'EXCHANGES'],
  },
  BARCODE_DATA: { label: 'Barcode / Print History', counted: ['barcodes', 'barcode_print_jobs', 'print_history'] },
  SALES: { label: 'Sales / Bills', counted: ['sales_invoices'], bringsIn: ['EXCHANGES'] },
  EXCHANGES: { label: 'Exchanges', counted: ['exchanges'] },
  MASTERS: { label: 'Masters', counted: ['masters'] },
  PRINTER_PROFILES: { label: 'Printer Profiles', counted: ['printer_profiles'] },
  PRINTER_CALIBRATION: { label: 'Printer Calibration', counted: ['printer_profiles'] },
  LABEL_TEMPLATES: { label: 'Label Templates', counted: [] },
  BILL_TEMPLATES: { label: 'Bill / Receipt Templates', counted: [] },
  AUDIT_LOGS: { label: 'Audit Logs', counted: ['audit_logs', 'purchase_audit', 'sales_audit'] },
  SYNC_QUEUES: { label: 'Sync Queue / Inbox', counted: ['sync_outbox', 'sync_inbox'] },
};

/** The known codes of a request, each once, in the order in which they first appear. */
export function knownCategories(codes: unknown): EraseCategory[] {
  // Anything but an array, such as undefined, gives an empty list instead of an error.
  return Array.isArray(codes) ? [...new Set(codes.filter((code) => isOneOf(ERASE_CATEGORIES, code)))] : [];
}

/** The requested categories, followed by all that they bring in, depth first. */
export function resolveCategories(requested: EraseCategory[]): EraseCategory[] {
  // The set starts with the whole request, so the requested categories stay in front. SUPPLIERS
  // alone adds PURCHASES, then from there INVENTORY, BARCODE_DATA, SALES and, through SALES,
  // EXCHANGES.
  const resolved = new Set(requested);
  const addDependents = (category: EraseCategory): void => {
    for (const dependent of CATEGORY_FACTS[category].bringsIn ?? []) {
      // A category already in the set is not walked again, which also ends the recursion if links
      // ever form a circle.
      if (!resolved.has(dependent)) {
        resolved.add(dependent);
        addDependents(dependent);
      }
    }
  };
  requested.forEach(addDependents);
  return [...resolved];
}
