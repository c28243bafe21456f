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

export interface CodeFormat {
  prefix: string;
  padding: number;
}

const sixDigits = (prefix: string): CodeFormat => ({ prefix, padding: 6 });

/** Serves a type until its counter row exists; from then on the stored format holds. */
export const IDENTITY_CODE_FORMATS: Record<IdentityEntityType, CodeFormat> = {
  PRODUCT: sixDigits('PRD'),
  SKU: sixDigits('SKU'),
  SUPPLIER: sixDigits('SUP'),
  PURCHASE: sixDigits('PUR'),
  INVOICE: sixDigits('INV'),
  BARCODE: { prefix: '', padding: 12 },
  CUSTOMER: sixDigits('CUS'),
  BATCH: sixDigits('BAT'),
  PRODUCT_ITEM: sixDigits('ITM'),
  EXPENSE: sixDigits('EXP'),
  EMPLOYEE: sixDigits('EMP'),
  PAYMENT: sixDigits('PAY'),
  STOCK_ADJUSTMENT: sixDigits('ADJ'),
  STOCK_TRANSFER: sixDigits('TRF'),
  PURCHASE_RETURN: sixDigits('PRET'),
  SALES_RETURN: sixDigits('SRET'),
  EXCHANGE: sixDigits('EXC'),
  CATEGORY: sixDigits('CAT'),
  BRAND: sixDigits('BRD'),
  COLOR: sixDigits('CLR'),
  SIZE: sixDigits('SIZ'),
  UNIT: sixDigits('UNT'),
  EXPENSE_TYPE: sixDigits('EXT'),
};

export interface IdentityCode extends CodeFormat {
  entityType: IdentityEntityType;
  sequenceNumber: number;
  formattedValue: string;
}

export interface IdentityStatus extends CodeFormat {
  entityType: IdentityEntityType;
  currentNumber: number;
  nextValue: string;
}
