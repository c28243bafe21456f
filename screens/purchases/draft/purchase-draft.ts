import type { Product, ProductSku, ProductType } from '#common/catalogue/product';
import { followingPrices, storedPriceSource } from '#common/catalogue/two-way-pricing';
import { localDate } from '#common/local-date';
import type { Purchase, PurchaseCharge, PurchaseLine, PurchaseSaveInput } from '#common/purchases/purchase';
import type { PurchaseTotals } from '#common/purchases/purchase-totals';
import { listByKey, listWithoutSent, type OpenedList, withListChanges } from '#screens/shared/state/changes';
import { OpenedValues } from '#screens/shared/state/opened-values';
import type { VariantValues } from './variant-values';

const UNSAVED_PREFIX = 'DRAFT-';

type ProductNames = 'productId' | 'productCode' | 'productName';

/** One SKU of a line. It is saved as a purchase item of the same id. */
export type DraftVariant = VariantValues &
  Omit<PurchaseLine, ProductNames | 'lineTotal' | 'displayOrder' | 'sharedBarcode'>;

/** A variant as it is stored, which names its product itself. */
type DraftItem = DraftVariant & Pick<PurchaseLine, ProductNames>;

interface WholeCharge {
  id: string;
  charge: PurchaseCharge;
}

/** One line of the supplier's bill. Its id lasts only until the purchase is loaded again. */
export interface DraftLine extends Pick<PurchaseLine, ProductNames> {
  id: string;
  productType: ProductType;
  supplierLineNumber: number | null;
  expanded: boolean;
  variants: DraftVariant[];
}

export interface PurchaseDraft extends Omit<Purchase, keyof PurchaseTotals | 'items' | 'supplierId'> {
  supplierId: string | null;
  lines: DraftLine[];
}

export function newDraft(): PurchaseDraft {
  const now = Date.now();
  return {
    id: crypto.randomUUID(),
    purchaseNumber: UNSAVED_PREFIX + String(now).slice(-6),
    supplierId: null,
    supplierName: '',
    supplierInvoiceNumber: '',
    purchaseDate: localDate(),
    dueDate: '',
    paymentStatus: 'UNPAID',
    status: 'DRAFT',
    notes: '',
    transportCharge: 0,
    labourCharge: 0,
    otherCharge: 0,
    discount: 0,
    paidAmount: 0,
    expenses: [],
    lines: [],
    createdAt: now,
    updatedAt: now,
    version: 0,
  };
}

/** The same entries as another purchase, whose ids no stored one has. */
export function anotherDraft(draft: PurchaseDraft): PurchaseDraft {
  const { id, purchaseNumber, createdAt, version } = newDraft();
  const withNewId = <Entry extends { id: string }>(entry: Entry) => ({ ...entry, id: crypto.randomUUID() });
  return {
    ...draft,
    ...{ id, purchaseNumber, createdAt, version },
    lines: draft.lines.map((line) => ({ ...line, variants: line.variants.map(withNewId) })),
    expenses: draft.expenses.map(withNewId),
  };
}

export function draftOf(purchase: Purchase): PurchaseDraft {
  const { items, purchaseTotal, grandTotal, balanceAmount, otherStockPrices, ...fields } = purchase;
  return {
    ...fields,
    lines: linesOf(
      items.map(({ lineTotal, displayOrder, sharedBarcode, ...item }) => ({
        ...item,
        priceSource: storedPriceSource(item),
      })),
    ),
  };
}

function linesOf(items: readonly DraftItem[]): DraftLine[] {
  const lines: DraftLine[] = [];
  for (const { productId, productCode, productName, ...variant } of items) {
    const line = lines.findLast(
      (other) => other.productId === productId && other.supplierLineNumber === variant.supplierLineNumber,
    );
    if (line && takesVariant(line, variant)) {
      line.variants.push(variant);
      line.productType = 'VARIANT';
      continue;
    }
    lines.push({
      id: crypto.randomUUID(),
      productId,
      productCode,
      productName,
      productType: variant.modelName || variant.colorName || variant.sizeName ? 'VARIANT' : 'SIMPLE',
      supplierLineNumber: variant.supplierLineNumber,
      expanded: false,
      variants: [variant],
    });
  }
  return lines;
}

function itemsOf(lines: readonly DraftLine[]): DraftItem[] {
  return lines.flatMap(({ productId, productCode, productName, supplierLineNumber, variants }) =>
    variants.map((variant) => ({
      ...variant,
      productId,
      productCode,
      productName,
      supplierLineNumber: variant.supplierLineNumber ?? supplierLineNumber,
    })),
  );
}

/** What a purchase showed as it was opened. */
export class OpenedDraft {
  private readonly fields: OpenedValues<PurchaseDraft>;
  private items: OpenedList<DraftItem>;
  private charges: OpenedList<WholeCharge>;

  constructor(draft: PurchaseDraft) {
    this.fields = new OpenedValues(draft);
    this.items = listByKey(itemsOf(draft.lines), idOf);
    this.charges = listByKey(chargesOf(draft), idOf);
  }

  /** Call it as a save begins. */
  markSent(sent: PurchaseDraft): void {
    this.fields.takeChanges(sent);
    this.items = listWithoutSent(this.items, itemsOf(sent.lines), idOf);
    this.charges = listWithoutSent(this.charges, chargesOf(sent), idOf);
  }

  /** The purchase as it is stored now, with only what the user changed. */
  takeChangesOver(present: PurchaseDraft, edited: PurchaseDraft): PurchaseDraft {
    const charges = withListChanges(chargesOf(present), this.charges, chargesOf(edited), idOf);
    return {
      ...this.fields.takeChangesOver(present, edited),
      version: present.version,
      lines: linesOf(withListChanges(itemsOf(present.lines), this.items, itemsOf(edited.lines), idOf)),
      expenses: charges.map(({ charge }) => charge),
    };
  }
}

/** Each as a whole: "5 %" and "₹100" must not merge into "100 %". */
function chargesOf({ expenses }: PurchaseDraft): WholeCharge[] {
  return expenses.map((charge) => ({ id: charge.id, charge }));
}

function idOf({ id }: { id: string }): string {
  return id;
}

/** Two lines may share a serial number, as when a bill is imported into a begun purchase. A line holds a SKU once. */
function takesVariant(line: DraftLine, { productSkuId }: DraftVariant): boolean {
  return line.supplierLineNumber !== null && line.variants.every((held) => held.productSkuId !== productSkuId);
}

export function saveInputOf(draft: PurchaseDraft): PurchaseSaveInput {
  const { id, version, purchaseNumber, createdAt, updatedAt, lines, ...fields } = draft;
  return {
    ...(purchaseNumber.startsWith(UNSAVED_PREFIX) ? { newId: id } : { id, expectedVersion: version }),
    ...fields,
    supplierId: draft.supplierId ?? '',
    items: itemsOf(lines),
    // The row that the screen makes for a purchase without charges has no mode until the user changes it.
    expenses: draft.expenses.filter((charge) => charge.value || charge.paymentMode || charge.discountMode),
  };
}

export function newLine(product: Product, supplierLineNumber: number, variants: DraftVariant[]): DraftLine {
  return {
    id: crypto.randomUUID(),
    productId: product.id,
    productCode: product.productCode,
    productName: product.productName,
    productType: product.productType,
    supplierLineNumber,
    expanded: false,
    variants,
  };
}

/** No units yet, at the SKU's own prices. What the shop sells it for stays, so its margin is the true one. */
export function toPurchaseVariant(sku: ProductSku, supplierLineNumber: number | null): DraftVariant {
  return {
    id: crypto.randomUUID(),
    productSkuId: sku.id,
    skuCode: sku.skuCode,
    skuLabel: sku.skuLabel,
    modelName: sku.modelName,
    colorId: sku.colorId,
    colorName: sku.colorName,
    sizeId: sku.sizeId,
    sizeName: sku.sizeName,
    quantity: 0,
    purchasePrice: sku.purchasePrice,
    marginPercent: sku.marginPercent,
    sellingPrice: sku.sellingPrice,
    mrp: sku.mrp,
    ...followingPrices(sku, 'sellingPrice'),
    supplierLineNumber,
    supplierDescription: null,
    aiConfidence: null,
  };
}
