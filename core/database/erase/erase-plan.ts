import type { EraseCategory, ErasePlan, ErasePlanItem, EraseSelection } from '#common/database/erase';
import { sum } from '#common/plain-values';
import { CATEGORY_FACTS, knownCategories, resolveCategories } from './categories.ts';
import { countShopTemplates, type ErasableTemplates } from './shop-templates.ts';
import { countRows, type TableRows } from './table-rows.ts';

const MASTERS_IN_USE =
  'Masters cannot be erased while retained Products still reference Category, Brand, Color, Size or Unit records. Select Products too, or deselect Masters.';
const RETURNS_SOLD_AGAIN =
  'Exchanges cannot be erased while retained Sales include returned items that were sold again. Select Sales / Bills too, or deselect Exchanges.';
const CLOUD_IS_ERASED =
  'Local + Cloud erase will enqueue deletion tombstones for synchronized business records. Other terminals may remove the same data when they synchronize.';
const CLOUD_IS_KEPT =
  'This Device Only does not erase cloud records. Cloud synchronization or rebuild may download business data again later.';
const CHANGES_ARE_WAITING =
  'unsynchronized change(s) currently exist. A local-only erase may discard those local pending changes if Sync Queue is selected.';
const STOCK_LOSES_BARCODES =
  'Item barcodes will be removed while their stock remains. That stock can no longer be scanned or sold.';

/** Without its return, a unit that left stock again would have left twice. */
const RETURNS_WITH_LATER_HISTORY: TableRows = {
  table: 'inventory_stock_movements',
  where: `source_type = 'EXCHANGE_RETURN' AND EXISTS (
    SELECT 1 FROM inventory_product_item_state_events returned
    JOIN inventory_product_item_state_events later ON later.product_item_id = returned.product_item_id
    WHERE returned.movement_id = inventory_stock_movements.id
      AND (later.created_at, later.id) > (returned.created_at, returned.id)
  )`,
};

export function planErase(selection: EraseSelection | undefined, templates: ErasableTemplates): ErasePlan {
  const requested = knownCategories(selection?.categories);
  const resolved = resolveCategories(requested);
  const pendingSync = countRows({ table: 'sync_outbox', where: `status IN ('PENDING', 'SYNCING')` });
  const failedSync = countRows({ table: 'sync_outbox', where: `status = 'FAILED'` });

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

function erasesWithout(resolved: EraseCategory[], erased: EraseCategory, kept: EraseCategory): boolean {
  return resolved.includes(erased) && !resolved.includes(kept);
}

function warningsFor(resolved: EraseCategory[], reachesCloud: boolean, pendingSync: number): string[] {
  const warnings = [reachesCloud ? CLOUD_IS_ERASED : CLOUD_IS_KEPT];
  if (pendingSync > 0) {
    warnings.push(`${pendingSync} ${CHANGES_ARE_WAITING}`);
  }
  if (erasesWithout(resolved, 'BARCODE_DATA', 'INVENTORY') && countRows({ table: 'product_items' }) > 0) {
    warnings.push(STOCK_LOSES_BARCODES);
  }
  return warnings;
}

function blockedReasonsFor(resolved: EraseCategory[]): string[] {
  const reasons = [];
  if (erasesWithout(resolved, 'MASTERS', 'PRODUCTS') && countRows({ table: 'products' }) > 0) {
    reasons.push(MASTERS_IN_USE);
  }
  if (erasesWithout(resolved, 'EXCHANGES', 'SALES') && countRows(RETURNS_WITH_LATER_HISTORY) > 0) {
    reasons.push(RETURNS_SOLD_AGAIN);
  }
  return reasons;
}
