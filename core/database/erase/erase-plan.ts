/*
 * Works out what an erase would remove, what it would cost and what speaks against it. The request
 * is reduced to known categories and widened to all that they bring in, and that resolved list
 * then drives the item counts, the warnings and the blocked reasons. Warnings describe side
 * effects that the user may accept, while blocked reasons name rows that would stay behind with
 * broken references or wrong balances. Most of them depend on one category going while a related
 * one stays, and on rows that really exist.
 */
import type { EraseCategory, ErasePlan, ErasePlanItem, EraseSelection } from '#common/database/erase';
import { sum } from '#common/plain-values';
import { cloudServicePlace } from '../cloud-copy.ts';
import { CATEGORY_FACTS, knownCategories, resolveCategories } from './categories.ts';
import { touchesCloudCopy } from './erase-outbox.ts';
import { RETURNS_IN_USE_BESIDE_SALES, RETURNS_IN_USE_BESIDE_STOCK } from './returns-in-use.ts';
import { countShopTemplates, type ErasableTemplates } from './shop-templates.ts';
import { countRows, type TableRows } from './table-rows.ts';

const MASTERS_IN_USE =
  'Masters cannot be erased while retained Products still reference Category, Brand, Color, Size or Unit records. Select Products too, or deselect Masters.';
const EXPENSE_TYPES_IN_USE =
  'Masters cannot be erased while expenses or cash movements, which are always retained, still reference Expense Types. Deselect Masters, or use Factory Reset to remove everything.';
const PURCHASE_CHARGES_IN_USE =
  'Masters cannot be erased while retained Purchases still reference Expense Types. Select Purchases too, or deselect Masters.';
const RETURNS_USED_AGAIN =
  'Exchanges cannot be erased while retained Sales include returned items that were billed or changed again. Select Sales / Bills too, or deselect Exchanges.';
const DAMAGED_RETURNS_CHANGED =
  'Sales / Bills cannot be erased while retained Inventory includes items that were sold damaged, returned and changed again. Select Inventory / Stock too, or deselect Sales / Bills.';
const SUPPLIERS_WERE_PAID =
  'Purchases cannot be erased while retained Suppliers have payments, which would turn their balances into credits. Select Suppliers too, or deselect Purchases.';
const CLOUD_IS_ERASED =
  'Local + Cloud erase will enqueue deletion tombstones for synchronized business records. Other terminals may remove the same data when they synchronize.';
const CLOUD_IS_KEPT =
  'This Device Only does not erase cloud records. Cloud synchronization or rebuild may download business data again later.';
const EMBEDDED_COPY_FOLLOWS =
  'The cloud service on this computer forgets the erased records too. They do not come back.';
/**
 * Starts in lower case because the number of waiting entries is put in front of it.
 */
const CHANGES_ARE_WAITING =
  'unsynchronized change(s) currently exist. A local-only erase may discard those local pending changes if Sync Queue is selected.';
const STOCK_LOSES_BARCODES =
  'Item barcodes will be removed while their stock remains. That stock can no longer be scanned or sold.';
const SHIFTS_LOSE_SALES =
  'Cash shifts stay without their sales and will show differences. Close an open shift first, or it expects less than its drawer holds.';
const SOLD_GOODS_RETURN =
  'Everything that was sold returns to stock, because Inventory / Stock stays. Select it too, or write the sold goods off afterwards.';

const RETURNS_ARE_FORGOTTEN =
  'Returned goods count as sold again and can be refunded again, and open store credits are lost. Write those goods off, or select Sales / Bills too.';

/**
 * No category empties these tables, so a master that they name blocks MASTERS whatever else is
 * selected.
 */
const CASH_RECORDS_WITH_MASTERS: TableRows[] = [
  { table: 'expenses', where: 'expense_type_master_id IS NOT NULL' },
  { table: 'pos_cash_movements', where: 'reason_master_id IS NOT NULL' },
  { table: 'finance_transactions', where: 'source_master_id IS NOT NULL' },
];
const SOLD_GOODS: TableRows = { table: 'inventory_stock_movements', where: `source_type = 'SALES_INVOICE'` };
const PURCHASE_CHARGES_WITH_MASTERS: TableRows = {
  table: 'purchase_expenses',
  where: 'expense_type_master_id IS NOT NULL',
};

/**
 * An undefined selection is planned like an empty one: no items and no blocked reasons.
 */
export function planErase(selection: EraseSelection | undefined, templates: ErasableTemplates): ErasePlan {
  const requested = knownCategories(selection?.categories);
  const resolved = resolveCategories(requested);
  // An entry that is being sent still counts as pending. Failed entries are counted apart and do
  // not add to the warning about waiting changes: one entry in each of the three states gives
  // pendingSync 2 and failedSync 1.
  const pendingSync = countRows({ table: 'sync_outbox', where: `status IN ('PENDING', 'SYNCING')` });
  const failedSync = countRows({ table: 'sync_outbox', where: `status = 'FAILED'` });

  // The template categories list no tables, so their number comes from the templates alone.
  const toItem = (category: EraseCategory): ErasePlanItem => {
    const { label, counted } = CATEGORY_FACTS[category];
    const count = sum(counted, (table) => countRows({ table })) + countShopTemplates(templates, category);
    return { category, label, count, automatic: !requested.includes(category) };
  };

  return {
    requested,
    resolved,
    items: resolved.map(toItem),
    warnings: warningsFor(resolved, selection?.scope === 'LOCAL_AND_CLOUD', pendingSync),
    blockedReasons: blockedReasonsFor(resolved),
    pendingSync,
    failedSync,
  };
}

/**
 * Expects the resolved list, so that a category counts as kept only if it was neither requested
 * nor brought in.
 */
function erasesWithout(resolved: EraseCategory[], erased: EraseCategory, kept: EraseCategory): boolean {
  return resolved.includes(erased) && !resolved.includes(kept);
}

function warningsFor(resolved: EraseCategory[], reachesCloud: boolean, pendingSync: number): string[] {
  const warnings = cloudWarningsFor(resolved, reachesCloud, pendingSync);
  // INVENTORY brings BARCODE_DATA in, but not the other way round, so barcodes can go while the
  // stock stays.
  if (erasesWithout(resolved, 'BARCODE_DATA', 'INVENTORY') && countRows({ table: 'product_items' }) > 0) {
    warnings.push(STOCK_LOSES_BARCODES);
  }
  if (resolved.includes('SALES') && countRows({ table: 'sales_invoices', where: 'cash_session_id IS NOT NULL' }) > 0) {
    warnings.push(SHIFTS_LOSE_SALES);
  }
  if (erasesWithout(resolved, 'SALES', 'INVENTORY') && countRows(SOLD_GOODS) > 0) {
    warnings.push(SOLD_GOODS_RETURN);
  }
  if (erasesWithout(resolved, 'EXCHANGES', 'SALES') && countRows({ table: 'exchanges' }) > 0) {
    warnings.push(RETURNS_ARE_FORGOTTEN);
  }
  return warnings;
}

function cloudWarningsFor(resolved: EraseCategory[], reachesCloud: boolean, pendingSync: number): string[] {
  // With the service on this computer, neither the scope nor the number of waiting changes affects
  // the warning. Otherwise one of the two scope warnings is given, even for an empty selection.
  if (cloudServicePlace() === 'EMBEDDED') {
    return touchesCloudCopy(resolved) ? [EMBEDDED_COPY_FOLLOWS] : [];
  }
  const outcome = reachesCloud ? CLOUD_IS_ERASED : CLOUD_IS_KEPT;
  return pendingSync > 0 ? [outcome, `${pendingSync} ${CHANGES_ARE_WAITING}`] : [outcome];
}

function blockedReasonsFor(resolved: EraseCategory[]): string[] {
  const reasons = [];
  // One of these two reasons is enough. Selecting Products, as the first message asks, also brings
  // in Purchases and so settles the second case.
  if (erasesWithout(resolved, 'MASTERS', 'PRODUCTS') && countRows({ table: 'products' }) > 0) {
    reasons.push(MASTERS_IN_USE);
  } else if (erasesWithout(resolved, 'MASTERS', 'PURCHASES') && countRows(PURCHASE_CHARGES_WITH_MASTERS) > 0) {
    reasons.push(PURCHASE_CHARGES_IN_USE);
  }
  if (resolved.includes('MASTERS') && sum(CASH_RECORDS_WITH_MASTERS, countRows) > 0) {
    reasons.push(EXPENSE_TYPES_IN_USE);
  }
  // Erasing purchases deletes their entries in the supplier ledger, while supplier_payments is
  // emptied only with SUPPLIERS.
  if (erasesWithout(resolved, 'PURCHASES', 'SUPPLIERS') && countRows({ table: 'supplier_payments' }) > 0) {
    reasons.push(SUPPLIERS_WERE_PAID);
  }
  // This check and the next exclude each other, since one needs the sales to stay and the other
  // needs them to go.
  if (erasesWithout(resolved, 'EXCHANGES', 'SALES') && countRows(RETURNS_IN_USE_BESIDE_SALES) > 0) {
    reasons.push(RETURNS_USED_AGAIN);
  }
  if (erasesWithout(resolved, 'SALES', 'INVENTORY') && countRows(RETURNS_IN_USE_BESIDE_STOCK) > 0) {
    reasons.push(DAMAGED_RETURNS_CHANGED);
  }
  return reasons;
}
