/*
 * Turns the loosely typed elements of the cloud's catalogue into checked entries and picks the
 * ones to install. An element is normalized first, which drops it if its role, type, id, name,
 * address or version is unusable. The choice of defaults then relies on upper-case roles, valid
 * versions and times in milliseconds.
 */
import { isRecord } from '#common/plain-values';
import type { BillRole, TemplateType } from '#common/templates/template';
import { numberOf } from './template-checks.ts';

const LABEL_ROLE = 'DEFAULT_LABEL';
/**
 * The keys also serve as the list of bill roles that typeOfRole accepts.
 */
const BILL_ROLES_BY_CLOUD_ROLE = new Map<string, BillRole>([
  ['DEFAULT_BILL', 'STANDARD_COMBINED'],
  ['PAID_BILL', 'PAYMENT_RECEIPT'],
  ['EXCHANGE_BILL', 'EXCHANGE_RECEIPT'],
  ['BILL_COPY', 'BILL_COPY'],
]);

/** One supplied template as the cloud's catalogue lists it. */
export interface CatalogEntry {
  id: string;
  name: string;
  templateType: TemplateType;
  /**
   * The cloud's role in upper case, not the local bill role.
   */
  templateRole: string;
  version: number;
  fileName: string;
  downloadUrl: string;
  status: 'ACTIVE' | 'INACTIVE';
  isDefault: boolean;
  updatedAt?: number;
}

export function cloudBillRole(cloudRole: string): BillRole {
  // A role missing from the map, the label role included, falls back to the combined bill.
  return BILL_ROLES_BY_CLOUD_ROLE.get(cloudRole) ?? 'STANDARD_COMBINED';
}

/** Undefined for an element that cannot be used. */
export function normalizeEntry(value: unknown): CatalogEntry | undefined {
  if (!isRecord(value)) return undefined;
  const templateRole = textOf(value.templateRole).toUpperCase();
  const templateType = typeOfRole(templateRole);
  // An unknown role has no type and so can never match, which drops the element here as well.
  if (templateType !== textOf(value.templateType).toUpperCase()) return undefined;
  // An id that is not a text becomes empty and fails the last check, even if templateId holds a
  // usable one, because ?? skips only null and undefined. A missing status means active, and a
  // missing isDefault means true.
  const entry: CatalogEntry = {
    id: textOf(value.id ?? value.templateId ?? value.cloudTemplateId),
    name: textOf(value.name),
    templateType,
    templateRole,
    version: numberOf(value.version),
    fileName: textOf(value.fileName),
    downloadUrl: textOf(value.downloadUrl),
    status: textOf(value.status).toUpperCase() === 'INACTIVE' ? 'INACTIVE' : 'ACTIVE',
    isDefault: value.isDefault !== false,
    updatedAt: timeOf(value.updatedAt),
  };
  // A version that is not a number fails the comparison too.
  return entry.id && entry.name && entry.downloadUrl && entry.version >= 1 ? entry : undefined;
}

/** The newest active default of each role, in the order in which the roles first appear. */
export function activeDefaults(entries: CatalogEntry[]): CatalogEntry[] {
  const chosen = new Map<string, CatalogEntry>();
  for (const entry of entries.filter(({ status, isDefault }) => status === 'ACTIVE' && isDefault)) {
    const rival = chosen.get(entry.templateRole);
    // Replacing the entry of a known role keeps that role's place in the map, and so the order of
    // the result.
    if (!rival || isNewer(entry, rival)) chosen.set(entry.templateRole, entry);
  }
  return [...chosen.values()];
}

function isNewer(entry: CatalogEntry, rival: CatalogEntry): boolean {
  // The time decides only between equal versions: version 3 beats version 2 however recent the
  // latter is. On a full tie the entry listed first stays.
  if (entry.version !== rival.version) return entry.version > rival.version;
  return (entry.updatedAt ?? 0) > (rival.updatedAt ?? 0);
}

function typeOfRole(cloudRole: string): TemplateType | undefined {
  if (cloudRole === LABEL_ROLE) return 'LABEL';
  return BILL_ROLES_BY_CLOUD_ROLE.has(cloudRole) ? 'BILL' : undefined;
}

/** Anything but a text counts as empty. */
function textOf(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}

function timeOf(value: unknown): number | undefined {
  if (typeof value === 'number') return value;
  // Accepts a timestamp object as well: { _seconds: 2 } gives 2000. Other values are read as date
  // text, and an unreadable one gives undefined.
  const seconds = isRecord(value) ? numberOf(value.seconds ?? value._seconds) : NaN;
  const time = seconds > 0 ? seconds * 1000 : Date.parse(textOf(value));
  return Number.isFinite(time) ? time : undefined;
}
