export const ERASE_CATEGORIES = [
  'PRODUCTS',
  'SUPPLIERS',
  'PURCHASES',
  'INVENTORY',
  'BARCODE_DATA',
  'SALES',
  'EXCHANGES',
  'MASTERS',
  'PRINTER_PROFILES',
  'PRINTER_CALIBRATION',
  'LABEL_TEMPLATES',
  'BILL_TEMPLATES',
  'AUDIT_LOGS',
  'SYNC_QUEUES',
] as const;

export type EraseCategory = (typeof ERASE_CATEGORIES)[number];

export type EraseScope = 'LOCAL_ONLY' | 'LOCAL_AND_CLOUD';

/** What the user must type before anything is erased. */
export const ERASE_CONFIRMATION = 'ERASE';

export interface EraseSelection {
  categories: EraseCategory[];
  scope: EraseScope;
  /** Write a safety backup first. */
  createBackup?: boolean;
}

export interface ErasePlanItem {
  category: EraseCategory;
  label: string;
  count: number;
  /** Not requested, but brought in because its rows depend on a requested category. */
  automatic: boolean;
}

export interface ErasePlan {
  requested: EraseCategory[];
  resolved: EraseCategory[];
  items: ErasePlanItem[];
  warnings: string[];
  blockedReasons: string[];
  pendingSync: number;
  failedSync: number;
}

export interface EraseResult {
  erased: true;
  scope: EraseScope;
  safetyBackupPath?: string;
  /** Rows deleted by table name, templates removed by category, and the printers reset as "printer_calibration". */
  counts: Record<string, number>;
  resolved: EraseCategory[];
}
