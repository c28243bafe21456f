import type { CorrectItemInput, CorrectItemResult } from '#common/inventory/stock-changes';
import { transaction } from '#core/database/connection';
import { replacePrintedLabel } from './corrected-label.ts';
import { requireChosen, requireReason } from './input-checks.ts';
import { type InventoryItem, requireItem } from './inventory-item.ts';
import { auditItem } from './item-audit.ts';
import { changeVariant, requireTargetVariant } from './variant-change.ts';

const NOTHING_SELECTED = 'Select an available physical item and its correct variant.';

/** Moves one item to another SKU of its product. Its recorded prices stay. */
export function correctItem(input: CorrectItemInput): CorrectItemResult {
  const productItemId = requireChosen(input.productItemId, NOTHING_SELECTED);
  const targetSkuId = requireChosen(input.targetProductSkuId, NOTHING_SELECTED);
  const reason = requireReason(input.reason, 'Correction reason');

  return transaction(() => {
    const item = requireCorrectableItem(productItemId);
    const target = requireTargetVariant(item.productId, targetSkuId);
    if (target.id === item.productSkuId) {
      throw new Error('Select a different variant.');
    }
    const corrected = changeVariant(item, { target, cost: item.cost, heading: 'ITEM CORRECTION', reason });
    replacePrintedLabel(item, corrected, reason);
    auditItem(item.id, 'UPDATE', auditedVariant(item), { ...auditedVariant(corrected), reason });
    return {
      productItemId: item.id,
      barcode: corrected.barcode ?? '',
      fromSkuLabel: item.skuLabel,
      toSkuLabel: target.skuLabel,
    };
  });
}

function requireCorrectableItem(id: string): InventoryItem {
  const item = requireItem(id);
  if (item.isSold) {
    throw new Error('Sold items cannot be corrected from Inventory. Use the return/exchange workflow.');
  }
  if (item.state !== 'AVAILABLE') {
    throw new Error(`Only AVAILABLE items can be corrected. Current status: ${item.state}.`);
  }
  return item;
}

function auditedVariant({ productSkuId, skuLabel, barcode }: InventoryItem): object {
  return { productSkuId, skuLabel, barcode };
}
