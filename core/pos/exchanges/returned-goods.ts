import { randomUUID } from 'node:crypto';
import { roundMoney } from '#common/money';
import { clamp, sum } from '#common/plain-values';
import type { BillRow } from '#common/sales/bill';
import type { ExchangeableLine, ExchangeRow, ExchangeSelection } from '#common/sales/exchange';
import { returnValue } from '#common/sales/exchange-value';
import { insertRow } from '#core/database/connection';
import { recordItemState } from '#core/stock/item-state';
import { recordMovement } from '#core/stock/stock-ledger';
import { averageUnitCost, unitCostAtSale } from '../bills/sold-stock.ts';
import { type AssessedLine, assessLines } from './exchange-eligibility.ts';

/** One returned unit, or the returned quantity of a manual line. */
export interface ReturnedGoods {
  line: ExchangeableLine;
  productItemId: string | null;
  quantity: number;
  value: number;
}

/** Checks and values what was selected. The last selection of a line counts, and lines of other bills are ignored. */
export function selectedGoods(sale: BillRow, selections: ExchangeSelection[]): ReturnedGoods[] {
  const selectionOfLine = new Map(selections.map((selection) => [selection.originalSaleItemId, selection]));
  const lines = assessLines(sale);
  const goods = lines.flatMap((line) => {
    const selection = selectionOfLine.get(line.offer.saleItemId);
    return selection ? goodsOfLine(line, selection) : [];
  });
  return limitedTo(
    sum(lines, (line) => line.lineTotal - line.refunded),
    goods,
  );
}

/** A return that an earlier version made may have paid out the Return Cash too, and so left less for the rest. */
function limitedTo(unrefunded: number, goods: ReturnedGoods[]): ReturnedGoods[] {
  let left = unrefunded;
  return goods.map((returned) => {
    const value = roundMoney(clamp(left, 0, returned.value));
    left -= value;
    return { ...returned, value };
  });
}

function goodsOfLine(
  { offer: line, lineTotal, isManual }: AssessedLine,
  selection: ExchangeSelection,
): ReturnedGoods[] {
  const { quantity, productItemIds } = selection;
  if (line.reason) {
    throw new Error(line.reason);
  }
  if (!Number.isInteger(quantity) || quantity < 1 || quantity > line.remainingQuantity) {
    throw new Error('Exchange quantity exceeds the remaining eligible quantity.');
  }
  const value = returnValue(lineTotal, line.soldQuantity, line.previouslyExchangedQuantity, quantity);
  if (isManual) {
    return [{ line, productItemId: null, quantity, value }];
  }
  if (productItemIds?.length !== quantity || new Set(productItemIds).size !== quantity) {
    throw new Error('Select the exact physical item(s) being returned.');
  }
  if (!productItemIds.every((itemId) => line.productItemIds.includes(itemId))) {
    throw new Error('A selected item does not belong to the original sale line.');
  }
  const share = roundMoney(value / quantity);
  const lastShare = roundMoney(value - share * (quantity - 1));
  return productItemIds.map((productItemId, index) => ({
    line,
    productItemId,
    quantity: 1,
    value: index === quantity - 1 ? lastShare : share,
  }));
}

export function takeBack(exchange: ExchangeRow, { line, productItemId, quantity, value }: ReturnedGoods): void {
  const returnedRowId = randomUUID();
  insertRow('exchange_items', {
    id: returnedRowId,
    exchange_id: exchange.id,
    original_sale_item_id: line.saleItemId,
    original_product_item_id: productItemId,
    product_id: line.productId,
    product_sku_id: line.skuId,
    quantity,
    original_unit_value: line.unitValue,
    exchange_value: value,
    inventory_disposition: 'SELLABLE',
    created_at: exchange.created_at,
  });
  if (productItemId) {
    returnPhysicalItem(exchange, line, returnedRowId, productItemId);
  }
}

/** A returned unit always goes back on sale, also one that was sold as damaged. */
function returnPhysicalItem(
  exchange: ExchangeRow,
  line: ExchangeableLine,
  returnedRowId: string,
  productItemId: string,
): void {
  const movementId = recordMovement({
    productId: line.productId,
    productSkuId: line.skuId,
    movementType: 'SALE_RETURN',
    quantityDelta: 1,
    unitCost: averageUnitCost(line.skuId) ?? unitCostAtSale(line.saleItemId),
    sourceType: 'EXCHANGE_RETURN',
    sourceId: exchange.id,
    sourceLineId: returnedRowId,
    notes: `Exchange ${exchange.exchange_number} return from sale ${exchange.original_sale_id}`,
    occurredAt: exchange.created_at,
  });
  const reason = `SOLD -> AVAILABLE · Exchange ${exchange.exchange_number}`;
  recordItemState({ productItemId, state: 'AVAILABLE', reason, movementId });
}
