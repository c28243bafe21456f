/** The values printed on one label. Where there is no MRP or a lower one, the selling price takes its place. */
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
