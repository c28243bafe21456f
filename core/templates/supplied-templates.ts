import { LABEL_PROFILES, LABEL_STOCKS, type LabelProfileCode } from '#common/labels/label-profiles';
import {
  purposeOfRole,
  resolveBillRole,
  type BillRole,
  type BillTemplate,
  type Template,
} from '#common/templates/template';
import { execute, queryOne } from '#core/database/connection';
import { applyBillScenarioRules, applyStandardBillVisuals, restoreStandardBillBarcode } from './bill-scenarios.ts';
import { withLegibleSizes, withRoomForFields } from './supplied-designs.ts';
import { billFromRow, type BillTemplateRow } from './template-rows.ts';
import {
  fillVacantRoles,
  findActiveBill,
  findBill,
  findTemplate,
  roleMapOf,
  STANDARD_BILL_ID,
  templatesOf,
  type TemplateStore,
} from './template-store.ts';

const STANDARD_COPY_ID = 'ORMIDA_STANDARD_BILL_DEFAULT';
const EXCHANGE_BILL_ID = 'BILL_80MM_EXCHANGE';
const RETIRED_LABEL_ID = 'LABEL_35X22_STANDARD';
const RETIRED_BILL_IDS = ['BILL_80MM_PAID', 'BILL_80MM_DELIVERY'];

const BUILT_IN_LABEL_IDS: Record<LabelProfileCode, string> = {
  APPAREL_35X22: 'template-apparel',
  ACCESSORIES_60X12: 'template-accessories-60x12-two-zone',
};

const COUNTER_BILLS = [
  { id: 'BILL_80MM_UNPAID', name: 'Billing Bill', role: 'BILL_UNPAID' },
  { id: 'BILL_80MM_PAYMENT_TOKEN', name: 'Cashier Bill', role: 'PAYMENT_TOKEN' },
] as const;

const ROLE_BILLS = [
  ...COUNTER_BILLS,
  { id: EXCHANGE_BILL_ID, name: 'Exchange Bill', role: 'EXCHANGE_RECEIPT' },
] as const;

const BUILT_IN = { source: 'SYSTEM', isSystemTemplate: true, syncStatus: 'LOCAL' } as const;

export function isBuiltInBillId(id: string): boolean {
  return id.startsWith('BILL_80MM_');
}

/** A new shop may change its built-in bills. They count as made by the shop only once it has changed them. */
export function isMadeByShop({ id, source, createdAt, updatedAt }: Template): boolean {
  return source === 'SHOP' && !(isBuiltInBillId(id) && updatedAt === createdAt);
}

export function deleteRetiredRows(): void {
  execute(
    `DELETE FROM receipt_templates
     WHERE id IN (SELECT value FROM json_each(?)) AND COALESCE(cloud_template_id, '') = ''`,
    [JSON.stringify(RETIRED_BILL_IDS)],
  );
  execute(
    `DELETE FROM barcode_templates
     WHERE ? IN (id, template_code) AND COALESCE(cloud_template_id, '') = ''`,
    [RETIRED_LABEL_ID],
  );
}

/**
 * Completes the supplied templates and the role defaults, without touching any version or change time.
 * The order matters: the supplied copy of the standard bill is taken before the barcode is restored.
 */
export function reconcileSuppliedTemplates(store: TemplateStore): void {
  normalizeBuiltInLabels(store);
  store.templates = store.templates.filter(({ id, type }) =>
    type === 'LABEL' ? id !== RETIRED_LABEL_ID : !RETIRED_BILL_IDS.includes(id),
  );
  addBillFromRow(store, STANDARD_BILL_ID, 'STANDARD_COMBINED');
  for (const { id, role } of COUNTER_BILLS) addBillFromRow(store, id, role);

  const standard = ensureSuppliedStandard(store);
  nameCounterBills(store);
  for (const bill of templatesOf(store, 'BILL')) {
    if (isBuiltInBillId(bill.id) || bill.id === STANDARD_COPY_ID) bill.design = withLegibleSizes(bill.design);
  }
  if (standard) {
    ROLE_BILLS.forEach((bill) => ensureRoleBill(store, standard, bill));
    restyleRoleBills(store, findActiveBill(store, roleMapOf(store).STANDARD_COMBINED) ?? standard);
  }
  fillRoleDefaults(store, standard);
}

function normalizeBuiltInLabels(store: TemplateStore): void {
  for (const label of templatesOf(store, 'LABEL')) {
    const labelProfile = LABEL_PROFILES.find((profile) => BUILT_IN_LABEL_IDS[profile] === label.id);
    if (labelProfile) {
      const { width, height } = LABEL_STOCKS[labelProfile];
      const identity = { name: `Label ${width} × ${height}`, labelProfile, width, height };
      Object.assign(label, identity, BUILT_IN, { status: 'ACTIVE', design: withRoomForFields(label.design) });
    }
  }
}

/** Brings a built-in bill into a store that was made before the database had it. */
function addBillFromRow(store: TemplateStore, id: string, role: BillRole): void {
  if (findTemplate(store, id)) return;
  const row = queryOne<BillTemplateRow>('SELECT * FROM receipt_templates WHERE id = ?', [id]);
  if (!row) return;
  const { name, paperSize, copyConfig, design, createdAt, updatedAt } = billFromRow(row);
  store.templates.push({
    ...BUILT_IN,
    id,
    type: 'BILL',
    name,
    version: 1,
    paperSize,
    purpose: 'SALES_BILL',
    role,
    copyConfig,
    design,
    status: 'ACTIVE',
    isDefault: false,
    createdAt,
    updatedAt,
  });
}

/** The standard bill while it is supplied; once it is the shop's own, a supplied copy that is made only once. */
function ensureSuppliedStandard(store: TemplateStore): BillTemplate | undefined {
  const standard = findBill(store, STANDARD_BILL_ID);
  if (!standard) return findBill(store, STANDARD_COPY_ID);
  const identity = { name: 'Standard Bill', role: 'STANDARD_COMBINED' } as const;
  if (standard.source === 'SYSTEM') return Object.assign(standard, identity, { isSystemTemplate: true });
  return (
    findBill(store, STANDARD_COPY_ID) ??
    appendCopy(store, standard, { ...BUILT_IN, ...identity, id: STANDARD_COPY_ID, shopId: undefined })
  );
}

/** An erased standard bill comes back as a new shop has it: with the supplied design, and the shop's own to change. */
export function restoreStandardBill(store: TemplateStore): void {
  const supplied = findBill(store, STANDARD_COPY_ID);
  if (supplied && !findBill(store, STANDARD_BILL_ID)) {
    appendCopy(store, supplied, {
      id: STANDARD_BILL_ID,
      name: 'Standard Template',
      source: 'SHOP',
      isSystemTemplate: false,
    });
  }
}

function nameCounterBills(store: TemplateStore): void {
  for (const counterBill of COUNTER_BILLS) {
    const bill = findBill(store, counterBill.id);
    if (bill) Object.assign(bill, counterBill);
  }
}

/** One that was erased comes back as a copy of the standard bill, and then gets the rules of its role. */
function ensureRoleBill(store: TemplateStore, standard: BillTemplate, bill: (typeof ROLE_BILLS)[number]): void {
  if (!findBill(store, bill.id)) appendCopy(store, standard, { ...bill, purpose: purposeOfRole(bill.role) });
}

function appendCopy(store: TemplateStore, original: BillTemplate, changes: Partial<BillTemplate>): BillTemplate {
  const now = Date.now();
  const copy = { ...structuredClone(original), isDefault: false, createdAt: now, updatedAt: now, ...changes };
  store.templates.push(copy);
  return copy;
}

/** The billing, cashier and exchange bills follow the look of the selected standard bill. */
function restyleRoleBills(store: TemplateStore, selected: BillTemplate): void {
  restoreStandardBillBarcode(selected);
  for (const bill of templatesOf(store, 'BILL')) {
    const role = resolveBillRole(bill);
    const isScenario = role === 'BILL_UNPAID' || role === 'PAYMENT_TOKEN' || role === 'EXCHANGE_RECEIPT';
    const follows = bill.source === 'SYSTEM' || roleMapOf(store)[role] === bill.id;
    if (bill === selected || !isScenario || !follows) continue;
    applyStandardBillVisuals(bill, selected);
    applyBillScenarioRules(bill, role);
  }
}

/** Writes the entries directly, so that filling one role never takes a default away from another. */
function fillRoleDefaults(store: TemplateStore, standard: BillTemplate | undefined): void {
  const roleMap = roleMapOf(store);
  const fill = (role: BillRole, bill: BillTemplate | undefined): void => {
    if (bill && !findActiveBill(store, roleMap[role])) roleMap[role] = bill.id;
  };
  fill('STANDARD_COMBINED', findActiveBill(store, standard?.id));
  for (const { id, role } of COUNTER_BILLS) fill(role, findActiveBill(store, id));
  fill('EXCHANGE_RECEIPT', findBill(store, EXCHANGE_BILL_ID));
  fillVacantRoles(store);
}
