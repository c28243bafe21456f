export const IDENTITY_ENTITY_TYPES = {
  product: 'PRODUCT',
  sku: 'SKU',
  supplier: 'SUPPLIER',
  purchase: 'PURCHASE',
  invoice: 'INVOICE',
  barcode: 'BARCODE',
  customer: 'CUSTOMER',
  batch: 'BATCH',
  productItem: 'PRODUCT_ITEM',
  expense: 'EXPENSE',
  employee: 'EMPLOYEE',
  payment: 'PAYMENT',
  stockAdjustment: 'STOCK_ADJUSTMENT',
  stockTransfer: 'STOCK_TRANSFER',
  purchaseReturn: 'PURCHASE_RETURN',
  salesReturn: 'SALES_RETURN',
  exchange: 'EXCHANGE',
  category: 'CATEGORY',
  brand: 'BRAND',
  color: 'COLOR',
  size: 'SIZE',
  unit: 'UNIT',
  expenseType: 'EXPENSE_TYPE',
} as const;

export type IdentityEntityType = (typeof IDENTITY_ENTITY_TYPES)[keyof typeof IDENTITY_ENTITY_TYPES];

export interface IdentityCode {
  entityType: IdentityEntityType;
  prefix: string;
  sequenceNumber: number;
  padding: number;
  formattedValue: string;
}

export interface IdentityStatus {
  entityType: IdentityEntityType;
  prefix: string;
  currentNumber: number;
  padding: number;
  nextValue: string;
}
