import { clamp } from '#common/plain-values';
import type { Purchase, PurchaseCharge, PurchaseLine, PurchaseSearchInput } from '#common/purchases/purchase';
import { queryAll } from '#core/database/connection';
import { containsPattern } from '#core/repositories/list-search';

const DEFAULT_LIMIT = 200;
const MAX_LIMIT = 1000;

type HeaderRow = Omit<Purchase, 'items' | 'expenses'>;
type LineRow = Omit<PurchaseLine, 'sharedBarcode'> & { purchaseId: string; sharedBarcode: number };
type ChargeRow = PurchaseCharge & { purchaseId: string };

const SUPPLIER_NAME = `COALESCE(NULLIF(supplier.supplier_name, ''), purchase.supplier_name)`;

const LIVE_HEADERS = `
  SELECT purchase.id,
         COALESCE(purchase.purchase_number, purchase.purchase_code) AS purchaseNumber,
         COALESCE(purchase.supplier_id, '') AS supplierId,
         ${SUPPLIER_NAME} AS supplierName,
         COALESCE(purchase.supplier_invoice_number, '') AS supplierInvoiceNumber,
         purchase.purchase_date AS purchaseDate,
         COALESCE(purchase.due_date, '') AS dueDate,
         purchase.payment_status AS paymentStatus,
         purchase.status,
         COALESCE(purchase.notes, '') AS notes,
         purchase.transport_charge AS transportCharge,
         purchase.labour_charge AS labourCharge,
         purchase.other_charge AS otherCharge,
         purchase.discount,
         purchase.paid_amount AS paidAmount,
         purchase.purchase_total AS purchaseTotal,
         purchase.grand_total AS grandTotal,
         purchase.balance_amount AS balanceAmount,
         purchase.created_at AS createdAt,
         purchase.updated_at AS updatedAt,
         purchase.version
    FROM purchases purchase
    LEFT JOIN suppliers supplier ON supplier.id = purchase.supplier_id AND supplier.is_deleted = 0
   WHERE purchase.is_deleted = 0`;

export function findPurchase(id: string): Purchase | null {
  return withDetails(queryAll<HeaderRow>(`${LIVE_HEADERS} AND purchase.id = ?`, [id]))[0] ?? null;
}

export function requirePurchase(id: string): Purchase {
  const purchase = findPurchase(id);
  if (!purchase) {
    throw new Error('Purchase not found.');
  }
  return purchase;
}

export function searchPurchases(input: PurchaseSearchInput): Purchase[] {
  const headers = queryAll<HeaderRow>(
    `${LIVE_HEADERS}
       AND (@supplierId IS NULL OR purchase.supplier_id = @supplierId)
       AND (@status IS NULL OR purchase.status = @status)
       AND (@pattern IS NULL
            OR purchase.purchase_number LIKE @pattern
            OR ${SUPPLIER_NAME} LIKE @pattern
            OR purchase.supplier_invoice_number LIKE @pattern)
     ORDER BY purchase.purchase_date DESC, purchase.created_at DESC, purchase.purchase_number DESC
     LIMIT @limit OFFSET @offset`,
    {
      supplierId: input.supplierId || null,
      status: input.status || null,
      pattern: containsPattern(input.query),
      limit: searchLimit(input.limit),
      offset: Math.trunc(input.offset ?? 0),
    },
  );
  return withDetails(headers);
}

function searchLimit(requested: number | undefined): number {
  const limit = Math.trunc(requested ?? DEFAULT_LIMIT);
  return Number.isNaN(limit) ? DEFAULT_LIMIT : clamp(limit, 1, MAX_LIMIT);
}

function withDetails(headers: HeaderRow[]): Purchase[] {
  const purchases = new Map(
    headers.map((header): [string, Purchase] => [header.id, { ...header, items: [], expenses: [] }]),
  );
  const ids = JSON.stringify([...purchases.keys()]);
  for (const { purchaseId, sharedBarcode, ...line } of getItems(ids)) {
    purchases.get(purchaseId)?.items.push({ ...line, sharedBarcode: sharedBarcode === 1 });
  }
  for (const { purchaseId, ...charge } of getExpenses(ids)) {
    purchases.get(purchaseId)?.expenses.push(charge);
  }
  return [...purchases.values()];
}

function getItems(purchaseIdsJson: string): LineRow[] {
  return queryAll<LineRow>(
    `SELECT line.purchase_id AS purchaseId,
            line.id,
            line.product_id AS productId,
            line.product_code AS productCode,
            line.product_name AS productName,
            line.product_sku_id AS productSkuId,
            line.sku_code AS skuCode,
            line.sku_label AS skuLabel,
            sku.model_name AS modelName,
            sku.color_id AS colorId,
            sku.size_id AS sizeId,
            COALESCE(NULLIF(line.color_name, ''), color.name) AS colorName,
            COALESCE(NULLIF(line.size_name, ''), size.name) AS sizeName,
            line.quantity,
            line.purchase_price AS purchasePrice,
            line.margin_percent AS marginPercent,
            line.selling_price AS sellingPrice,
            line.mrp,
            line.line_total AS lineTotal,
            line.display_order AS displayOrder,
            line.supplier_line_number AS supplierLineNumber,
            line.supplier_description AS supplierDescription,
            line.ai_confidence AS aiConfidence,
            product.barcode_mode IS 'PER_SKU' AS sharedBarcode
       FROM purchase_items line
       LEFT JOIN products product ON product.id = line.product_id
       LEFT JOIN product_skus sku ON sku.id = line.product_sku_id
       LEFT JOIN masters color ON color.id = sku.color_id AND color.master_type = 'COLOR' AND color.is_deleted = 0
       LEFT JOIN masters size ON size.id = sku.size_id AND size.master_type = 'SIZE' AND size.is_deleted = 0
      WHERE line.purchase_id IN (SELECT value FROM json_each(?))
      ORDER BY line.purchase_id, line.display_order`,
    [purchaseIdsJson],
  );
}

function getExpenses(purchaseIdsJson: string): ChargeRow[] {
  return queryAll<ChargeRow>(
    `SELECT purchase_id AS purchaseId,
            id,
            NULLIF(expense_type_master_id, '') AS expenseTypeMasterId,
            COALESCE(NULLIF(expense_type_name, ''), NULLIF(expense_type, ''), 'Miscellaneous') AS expenseTypeName,
            NULLIF(payment_mode, '') AS paymentMode,
            NULLIF(discount_mode, '') AS discountMode,
            COALESCE(amount, 0) AS value,
            COALESCE(attachment_name, '') AS attachmentName
       FROM purchase_expenses
      WHERE purchase_id IN (SELECT value FROM json_each(?))
      ORDER BY created_at, rowid`,
    [purchaseIdsJson],
  );
}
