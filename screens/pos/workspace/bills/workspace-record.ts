import * as z from 'zod/mini';
import { isRecord, parseJson } from '#common/plain-values';
import { PAYMENT_MODES } from '#common/sales/bill';
import { localStore } from '#screens/shared/state/window-storage';
import { type BillSession, emptyBill, MAX_OPEN_BILLS, NO_MANUAL_ITEM } from './bill-session';
import { missedScan } from './missed-scans';

const RECORD_KEY = 'ormida.pos.workspace.v2';
const VERSION_1_KEY = 'ormida.pos.workspace.v1';

export interface Workspace {
  activeSessionId: string;
  nextBillNumber: number;
  /** In tab order, and never empty. */
  sessions: BillSession[];
  /** Without a tab, since they are being paid or sent. After a reload they are open bills like the others. */
  leaving: BillSession[];
}

/** A field that older records lack. */
function added<Schema extends z.ZodMiniType>(schema: Schema, fallback: NonNullable<z.output<Schema>>) {
  return z.pipe(
    z.nullish(schema),
    z.transform((value) => value ?? fallback),
  );
}

const textOrNull = z.nullable(z.string());
const lenientText = z.catch(textOrNull, null);
const lenientAmount = z.catch(z.number(), 0);

const storedLine = z.object({
  id: z.string(),
  lineType: added(z.enum(['INVENTORY', 'MANUAL']), 'INVENTORY'),
  productId: textOrNull,
  skuId: textOrNull,
  productItemIds: z.array(z.string()),
  chosenItemIds: z.optional(z.array(z.string())),
  barcode: z.string(),
  sku: textOrNull,
  productName: z.string(),
  variant: z.string(),
  quantity: z.number(),
  rate: z.number(),
  taxRate: z.number(),
  taxMode: z.enum(['INCLUSIVE', 'EXCLUSIVE']),
  lineTotal: z.number(),
  isReturnable: z.boolean(),
  originalStockStatus: added(z.enum(['AVAILABLE', 'DAMAGED']), 'AVAILABLE'),
  sellOverride: added(z.boolean(), false),
  addedAt: z.string(),
});

const storedPayment = z.object({
  breakdown: z.string(),
  amount: z.number(),
  mode: added(z.enum(PAYMENT_MODES), 'CASH'),
});

/** An earlier version kept only the text. */
const storedScan = z.union([
  z.object({
    id: z.string(),
    text: z.string(),
    quantity: added(z.number(), 1),
    lineId: textOrNull,
    offered: added(z.array(z.string()), []),
    duringPaymentOf: z.catch(z.nullable(z.enum(['THIS_BILL', 'BILL_BEFORE'])), null),
  }),
  z.pipe(
    z.string(),
    z.transform((text) => missedScan({ text })),
  ),
]);

const storedBill = z.object({
  id: z.string(),
  billKey: lenientText,
  temporaryBillNumber: z.string(),
  customerName: z.string(),
  scanInput: z.string(),
  scanQuantity: z.number(),
  manualDraft: added(z.object({ name: z.string(), quantity: z.string(), price: z.string() }), NO_MANUAL_ITEM),
  missedScans: added(z.array(storedScan), []),
  selectedRowId: textOrNull,
  items: z.array(storedLine),
  held: added(z.boolean(), false),
  discountType: z.catch(z.nullable(z.enum(['PERCENTAGE', 'FIXED_AMOUNT'])), null),
  discountValue: lenientAmount,
  returnCashAmount: lenientAmount,
  exchangeCreditId: lenientText,
  exchangeCreditNumber: lenientText,
  exchangeCreditAmount: lenientAmount,
  editSourceSaleId: lenientText,
  editSourceInvoiceNumber: lenientText,
  editSourceItems: added(z.array(storedLine), []),
  editSourcePayment: z.catch(z.nullable(storedPayment), null),
  createdAt: z.string(),
  updatedAt: z.string(),
});

const storedRecord = z.object({
  version: z.literal(2),
  activeSessionId: z.string(),
  nextBillNumber: z.int(),
  sessions: z.array(storedBill).check(z.minLength(1)),
});

export function persist({ leaving, sessions, ...rest }: Workspace): void {
  localStore.writeJson(RECORD_KEY, { version: 2, ...rest, sessions: [...sessions, ...leaving] });
}

export function workspaceOfOneBill(billNumber: number): Workspace {
  return workspaceOf([emptyBill(billNumber)], undefined, billNumber + 1);
}

export function restoreWorkspace(): Workspace {
  const record = storedRecord.safeParse(readOrRemove(RECORD_KEY)).data;
  if (record) {
    return workspaceOf(record.sessions.map(withKey), record.activeSessionId, record.nextBillNumber);
  }
  const workspace = migrateVersion1(readOrRemove(VERSION_1_KEY)) ?? workspaceOfOneBill(1);
  persist(workspace);
  return workspace;
}

/** A bill of an older record gets the same key each time that record is read. */
function withKey(bill: BillSession): BillSession {
  return bill.items.length > 0 ? { ...bill, billKey: bill.billKey ?? bill.id } : bill;
}

/** The lines of a version 1 record name no physical items, so only its tabs are kept. */
function migrateVersion1(record: unknown): Workspace | undefined {
  if (!isRecord(record) || !Array.isArray(record.sessions) || record.sessions.length === 0) {
    return undefined;
  }
  const sessions = record.sessions.slice(0, MAX_OPEN_BILLS).map((stored: unknown, index) => {
    const bill = emptyBill(index + 1);
    const { id, createdAt } = isRecord(stored) ? stored : bill;
    return {
      ...bill,
      id: typeof id === 'string' ? id : bill.id,
      createdAt: typeof createdAt === 'string' ? createdAt : bill.createdAt,
    };
  });
  const nextBillNumber = z.int().safeParse(record.nextBillNumber).data ?? sessions.length + 1;
  return workspaceOf(sessions, record.activeSessionId, nextBillNumber);
}

function workspaceOf(sessions: BillSession[], wantedId: unknown, nextBillNumber: number): Workspace {
  const active = sessions.find(({ id }) => id === wantedId) ?? sessions[0];
  return { activeSessionId: active?.id ?? '', nextBillNumber, sessions, leaving: [] };
}

function readOrRemove(key: string): unknown {
  const text = localStore.read(key);
  const value = parseJson(text);
  if (text !== null && value === undefined) {
    localStore.write(key, null);
  }
  return value;
}
