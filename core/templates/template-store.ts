/*
 * Holds the shape of the template store and the functions that search and change it in memory.
 * They work directly on the store object they are given, so a caller must write it back to keep a
 * change. Defaults are kept as template ids, one per type and one per bill role, and the isDefault
 * flags are derived from these ids. A function that changes bill roles therefore ends by
 * refreshing the flags.
 */
import {
  resolveBillRole,
  type BillRole,
  type BillTemplate,
  type LabelTemplate,
  type Template,
  type TemplateOf,
  type TemplateType,
} from '#common/templates/template';

/**
 * The bill that findBillRoleDefault falls back on when STANDARD_COMBINED has no active default.
 */
export const STANDARD_BILL_ID = 'BILL_80MM_STANDARD';

/** The other roles print with the standard bill unless the shop gives them a design. */
const REQUIRED_ROLES: BillRole[] = ['STANDARD_COMBINED', 'BILL_UNPAID', 'PAYMENT_TOKEN', 'EXCHANGE_RECEIPT'];

/** The content of the store file. */
export interface TemplateStore {
  formatVersion: 1;
  migratedFromBusinessDb: boolean;
  templates: Template[];
  /**
   * The id under BILL follows the STANDARD_COMBINED entry of billRoleDefaults whenever that role
   * is assigned or filled.
   */
  defaults: Partial<Record<TemplateType, string>>;
  billRoleDefaults?: Partial<Record<BillRole, string>>;
}

export function emptyStore(): TemplateStore {
  return { formatVersion: 1, migratedFromBusinessDb: false, templates: [], defaults: {} };
}

export function findTemplate(store: TemplateStore, id: string | undefined): Template | undefined {
  return store.templates.find((template) => template.id === id);
}

export function templatesOf<Type extends TemplateType>(store: TemplateStore, type: Type): TemplateOf<Type>[] {
  return store.templates.filter((template): template is TemplateOf<Type> => template.type === type);
}

export function activeTemplatesOf<Type extends TemplateType>(store: TemplateStore, type: Type): TemplateOf<Type>[] {
  return templatesOf(store, type).filter((template) => template.status === 'ACTIVE');
}

export function findBill(store: TemplateStore, id: string): BillTemplate | undefined {
  return templatesOf(store, 'BILL').find((bill) => bill.id === id);
}

export function findActiveBill(store: TemplateStore, id: string | undefined): BillTemplate | undefined {
  return activeTemplatesOf(store, 'BILL').find((bill) => bill.id === id);
}

export function findSystemByCloudId(store: TemplateStore, cloudTemplateId: string): Template | undefined {
  return store.templates.find(
    (template) => template.source === 'SYSTEM' && template.cloudTemplateId === cloudTemplateId,
  );
}

/** Replaces the template of the same id in its place, or appends it. */
export function putTemplate(store: TemplateStore, template: Template): void {
  // An unknown id gives -1, and writing at the index templates.length then appends.
  const index = store.templates.findIndex(({ id }) => id === template.id);
  store.templates[index < 0 ? store.templates.length : index] = template;
}

/**
 * A default that is missing or inactive gives way to the first active label; undefined means that
 * no label is active.
 */
export function findLabelDefault(store: TemplateStore): LabelTemplate | undefined {
  const labels = activeTemplatesOf(store, 'LABEL');
  return labels.find((label) => label.id === store.defaults.LABEL) ?? labels[0];
}

export function findBillRoleDefault(store: TemplateStore, role: BillRole): BillTemplate | undefined {
  const chosen = findActiveBill(store, store.billRoleDefaults?.[role]);
  return chosen ?? (role === 'STANDARD_COMBINED' ? findActiveBill(store, STANDARD_BILL_ID) : undefined);
}

/**
 * Creates the map inside the store when it is absent, so writing to the result changes the store.
 */
export function roleMapOf(store: TemplateStore): Partial<Record<BillRole, string>> {
  store.billRoleDefaults ??= {};
  return store.billRoleDefaults;
}

/** A copy of a map of defaults without the entries that the test picks. */
export function withoutDefaults<Key extends string>(
  defaults: Partial<Record<Key, string>>,
  isDropped: (id: string | undefined, key: Key) => boolean,
): Partial<Record<Key, string>> {
  const kept: Partial<Record<Key, string>> = {};
  for (const key in defaults) {
    if (!isDropped(defaults[key], key)) kept[key] = defaults[key];
  }
  return kept;
}

export function refreshLabelFlags(store: TemplateStore): void {
  for (const label of templatesOf(store, 'LABEL')) label.isDefault = label.id === store.defaults.LABEL;
}

export function refreshBillFlags(store: TemplateStore): void {
  const defaultIds = Object.values(store.billRoleDefaults ?? {});
  for (const bill of templatesOf(store, 'BILL')) bill.isDefault = defaultIds.includes(bill.id);
}

/** Makes a bill the default of one role, and of no other. */
export function assignBillRoleInStore(store: TemplateStore, id: string, role: BillRole): void {
  // With BILL_UNPAID set to a and PAYMENT_TOKEN to b, assigning a to PAYMENT_TOKEN leaves only
  // PAYMENT_TOKEN with a; BILL_UNPAID becomes vacant. The store gets a new map here, so one
  // fetched earlier from roleMapOf is out of date.
  const others = withoutDefaults(roleMapOf(store), (defaultId, other) => defaultId === id && other !== role);
  store.billRoleDefaults = { ...others, [role]: id };
  if (role === 'STANDARD_COMBINED') store.defaults.BILL = id;
  refreshBillFlags(store);
}

/**
 * A role whose default id points to a removed or inactive bill counts as vacant too.
 */
export function vacantRoles(store: TemplateStore): BillRole[] {
  return REQUIRED_ROLES.filter((role) => !findActiveBill(store, store.billRoleDefaults?.[role]));
}

/** Gives each role that must have a default, and has none, the shop's newest bill of that role, else a supplied one. */
export function fillVacantRoles(store: TemplateStore): void {
  const roleMap = roleMapOf(store);
  for (const role of vacantRoles(store)) {
    const bills = activeTemplatesOf(store, 'BILL').filter((bill) => resolveBillRole(bill) === role);
    const successor = newestOfShop(bills) ?? bills[0];
    // Without an active bill of the role, the entry stays as it was.
    if (successor) roleMap[role] = successor.id;
  }
  if (roleMap.STANDARD_COMBINED) store.defaults.BILL = roleMap.STANDARD_COMBINED;
  refreshBillFlags(store);
}

export function ensureFallbacks(store: TemplateStore): void {
  for (const type of ['LABEL', 'BILL'] as const) {
    const [first] = activeTemplatesOf(store, type);
    // Fills a type only when it has no id at all; an id already set is kept, even if its template
    // is inactive.
    if (first) store.defaults[type] ??= first.id;
  }
}

/** Hands every role whose default is not an active shop template to the shop's newest template of that role. */
export function preferCustomizedBillDefaults(store: TemplateStore): void {
  store.billRoleDefaults ??= {};
  for (const [role, bills] of Map.groupBy(activeTemplatesOf(store, 'BILL'), resolveBillRole)) {
    // The map is fetched anew for each role, because assignBillRoleInStore replaces it.
    if (findActiveBill(store, roleMapOf(store)[role])?.source === 'SHOP') continue;
    const newest = newestOfShop(bills);
    if (newest) assignBillRoleInStore(store, newest.id, role);
  }
}

function newestOfShop(bills: BillTemplate[]): BillTemplate | undefined {
  // The filter makes a new array, so sorting it leaves the order of the store alone.
  return bills.filter((bill) => bill.source === 'SHOP').sort((a, b) => b.updatedAt - a.updatedAt)[0];
}
