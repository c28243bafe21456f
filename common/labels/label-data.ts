/** The values printed on one label. The optional ones only appear on test labels. */
export interface LabelData {
  shopName: string;
  productName: string;
  color: string | null;
  size: string | null;
  sellingPrice: number;
  barcode: string;
  mrp?: number;
  variant?: string;
  brand?: string;
  category?: string;
  sku?: string;
  batch?: string;
}
