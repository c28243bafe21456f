export type TemplateType = 'LABEL' | 'BILL';

/** "SYSTEM" templates are supplied by Ormida and read-only; "SHOP" templates are the shop's own. */
export type TemplateSource = 'SYSTEM' | 'SHOP';

export const BILL_ROLES = [
  'STANDARD_COMBINED',
  'BILL_UNPAID',
  'PAYMENT_TOKEN',
  'PAYMENT_RECEIPT',
  'PAID_DELIVERY',
  'EXCHANGE_RECEIPT',
  'BILL_COPY',
] as const;

/** The print scenario that a bill template serves. */
export type BillRole = (typeof BILL_ROLES)[number];

export type BillPurpose = 'SALES_BILL' | 'EXCHANGE';

/** A label layout or a bill design. The store keeps it as it is given. */
export type TemplateDesign = Record<string, unknown>;

interface TemplateBase {
  id: string;
  source: TemplateSource;
  shopId?: string;
  name: string;
  description?: string;
  version: number;
  design: TemplateDesign;
  paperSize: string;
  status: 'ACTIVE' | 'INACTIVE';
  isDefault: boolean;
  createdAt: number;
  updatedAt: number;
  syncStatus: 'PENDING' | 'SYNCED' | 'LOCAL';
  cloudTemplateId?: string;
  cloudVersion?: number;
  cloudTemplateRole?: string | null;
  isSystemTemplate: boolean;
  /** The supplied template that this copy descends from. */
  basedOnTemplateId?: string;
  basedOnVersion?: number;
}

export interface LabelTemplate extends TemplateBase {
  type: 'LABEL';
  code: string;
  /** Millimetres. */
  width: number;
  height: number;
  dpi: number;
  labelProfile: string;
}

export interface BillTemplate extends TemplateBase {
  type: 'BILL';
  purpose: BillPurpose;
  role?: BillRole;
  /** Kept and exported with the template; the number of printed copies comes from the receipt settings. */
  copyConfig?: Record<string, unknown>;
}

export type Template = LabelTemplate | BillTemplate;

export type TemplateOf<Type extends TemplateType> = Extract<Template, { type: Type }>;

export type TemplateExportResult = { cancelled: true } | { cancelled: false; filePath: string };

export type TemplateImportResult = { cancelled: true } | { cancelled: false; template: Template };

export interface TemplateSyncResult {
  /** Whether the catalogue could be read. */
  available: boolean;
  downloaded: number;
  updated: number;
  skipped: number;
  failed: number;
  message: string;
}

export function isTemplateType(value: unknown): value is TemplateType {
  return value === 'LABEL' || value === 'BILL';
}

export function isBillRole(value: unknown): value is BillRole {
  return BILL_ROLES.some((role) => role === value);
}

export function isBillPurpose(value: unknown): value is BillPurpose {
  return value === 'SALES_BILL' || value === 'EXCHANGE';
}

export function resolveBillRole(template: Pick<BillTemplate, 'role' | 'purpose'>): BillRole {
  return template.role ?? (template.purpose === 'EXCHANGE' ? 'EXCHANGE_RECEIPT' : 'STANDARD_COMBINED');
}

export function purposeOfRole(role: BillRole): BillPurpose {
  return role === 'EXCHANGE_RECEIPT' ? 'EXCHANGE' : 'SALES_BILL';
}
