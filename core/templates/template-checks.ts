import { isRecord } from '#common/plain-values';
import {
  isBillPurpose,
  isBillRole,
  type BillTemplate,
  type LabelTemplate,
  type Template,
  type TemplateDesign,
} from '#common/templates/template';

const MAX_NAME_LENGTH = 200;
const MAX_DESIGN_LENGTH = 100_000;
const MAX_DESIGN_DEPTH = 100;
const MAX_TEXT_LENGTH = 10_000;
const MAX_ELEMENTS = 2000;
const INVALID_IDENTITY = 'Template identity or name is invalid.';
const EXECUTABLE_CONTENT = /<script|javascript:/i;

type Unchecked<Checked, Field extends keyof Checked> = Omit<Checked, Field> & Partial<Record<Field, unknown>>;
type UncheckedLabel = Unchecked<LabelTemplate, 'paperSize' | 'dpi'>;
type UncheckedBill = Unchecked<BillTemplate, 'purpose' | 'role'>;

/** A template of which some fields still are what an outside file made them. */
export type UncheckedTemplate = UncheckedLabel | UncheckedBill;

export function isTemplateName(name: unknown): name is string {
  return typeof name === 'string' && name.trim() !== '' && name.length <= MAX_NAME_LENGTH;
}

export function checkName(name: string): void {
  if (!isTemplateName(name)) throw new Error(INVALID_IDENTITY);
}

/** A finite number, or the text of one; NaN, which fails every comparison, for anything else. */
export function numberOf(value: unknown): number {
  const number = typeof value === 'number' || typeof value === 'string' ? Number(value) : NaN;
  return Number.isFinite(number) ? number : NaN;
}

/** Everything that enters the store passes here, so that it can always be copied into the database. */
export function checkedTemplate(template: UncheckedTemplate): Template {
  if (!template.id) throw new Error(INVALID_IDENTITY);
  checkName(template.name);
  checkDesign(template.design);
  return template.type === 'LABEL' ? checkedLabel(template) : checkedBill(template);
}

function checkedLabel(label: UncheckedLabel): LabelTemplate {
  if (!(label.width > 0 && label.height > 0 && label.labelProfile)) {
    throw new Error('Label template dimensions/profile are invalid.');
  }
  const { paperSize } = label;
  const dpi = numberOf(label.dpi);
  if (typeof paperSize !== 'string' || !(dpi > 0)) throw new Error('Label paper type or DPI is invalid.');
  return { ...label, paperSize, dpi };
}

function checkedBill(bill: UncheckedBill): BillTemplate {
  const { purpose } = bill;
  const role = bill.role ?? undefined;
  if (!bill.paperSize) throw new Error('Bill template paper size is invalid.');
  if (!isBillPurpose(purpose)) throw new Error('Bill template purpose is invalid.');
  if (role !== undefined && !isBillRole(role)) throw new Error('Bill template scenario is invalid.');
  checkSize(bill.copyConfig ?? {});
  return { ...bill, purpose, role };
}

export function checkDesign(design: unknown): asserts design is TemplateDesign {
  if (!isRecord(design)) throw new Error('Template design is invalid.');
  checkSize(design);
  checkElementCount(countCheckedElements(design));
}

/** The depth comes first: copying or writing a value nested thousands deep overflows the stack. */
function checkSize(value: object): void {
  if (isDeeperThan(value, MAX_DESIGN_DEPTH) || JSON.stringify(value).length > MAX_DESIGN_LENGTH) {
    throw new Error('Template design exceeds the supported size.');
  }
}

function isDeeperThan(value: unknown, levels: number): boolean {
  if (typeof value !== 'object' || value === null) return false;
  return levels === 0 || Object.values(value).some((member) => isDeeperThan(member, levels - 1));
}

/** Checks every text and list on the way, and answers the number of list entries at every depth. */
function countCheckedElements(value: unknown): number {
  if (typeof value === 'string') checkText(value);
  if (typeof value !== 'object' || value === null) return 0;
  const ownEntries = Array.isArray(value) ? value.length : 0;
  checkElementCount(ownEntries);
  return Object.values(value).reduce<number>((count, member) => count + countCheckedElements(member), ownEntries);
}

function checkText(text: string): void {
  if (text.length > MAX_TEXT_LENGTH) throw new Error('Template contains an oversized text value.');
  if (EXECUTABLE_CONTENT.test(text)) throw new Error('Template contains unsafe executable content.');
}

function checkElementCount(count: number): void {
  if (count > MAX_ELEMENTS) throw new Error('Template contains too many elements.');
}
