/*
 * Stocks a running computer through its bridge: products first, then suppliers, then the purchases
 * and the payment that refer to them. Each constant article goes through seedArticle, which turns
 * its colours and sizes into priced variants. The products that come back feed bill, which writes
 * one purchase row per SKU from their ids and prices. The steps run one after another, because
 * label printing takes whatever is pending at that moment. The caller gets the products, one
 * supplier and two of the three purchases.
 */
import type { Product, ProductInput } from '#common/catalogue/product';
import type { Supplier, SupplierInput } from '#common/catalogue/supplier';
import { marginBetween } from '#common/catalogue/two-way-pricing';
import type { Purchase, PurchaseSaveInput } from '#common/purchases/purchase';
import { localDate } from '#common/local-date';
import { seedMaster, seedProduct } from './catalogue-over-bridge.ts';
import type { Computer } from './computer.ts';
import type { StockRoom } from './stock-room.ts';

interface Article extends Partial<ProductInput> {
  productName: string;
  category: string;
  brand?: string;
  cost: number;
  price: number;
  colors?: string[];
  sizes?: string[];
}

/**
 * The satisfies check keeps the literal keys, from which ShowroomStock takes its product names. A
 * new entry must therefore also be seeded and returned by stockShowroom, or its return value no
 * longer fits the type.
 */
const ARTICLES = {
  shirt: {
    productName: 'Oxford Cotton Shirt',
    category: 'Shirts',
    brand: 'Northloom',
    cost: 640,
    price: 1199,
    colors: ['Sky Blue', 'White', 'Olive'],
    sizes: ['S', 'M', 'L', 'XL'],
  },
  jeans: {
    productName: 'Slim Fit Stretch Jeans',
    category: 'Trousers',
    brand: 'Northloom',
    cost: 920,
    price: 1799,
    colors: ['Indigo', 'Black'],
    sizes: ['30', '32', '34'],
  },
  kurta: {
    productName: 'Hand Block Printed Anarkali Kurta with Mulmul Dupatta',
    category: 'Ethnic Wear',
    brand: 'Rangvalli',
    cost: 1150,
    price: 2249,
    colors: ['Maroon', 'Mustard'],
    sizes: ['M', 'L'],
  },
  saree: { productName: 'Chanderi Silk Saree', category: 'Sarees', brand: 'Rangvalli', cost: 2600, price: 4899 },
  belt: { productName: 'Leather Belt', category: 'Accessories', cost: 260, price: 549 },
  socks: {
    productName: 'Ankle Socks (Pack of 3)',
    category: 'Accessories',
    cost: 95,
    price: 199,
    barcodeMode: 'PER_SKU',
  },
} satisfies Record<string, Article>;

const MILL: SupplierInput = {
  supplierName: 'Sri Balaji Garments & Textile Agencies',
  contactPerson: 'Venkatesh Iyer',
  phone: '9843012345',
  email: 'orders@balaji-garments.example',
  gstin: '33ABCDE1234F1Z5',
  addressLine1: '42, Kumaran Road',
  city: 'Tiruppur',
  state: 'Tamil Nadu',
  postalCode: '641601',
  creditDays: 30,
};

const WEAVER: SupplierInput = {
  supplierName: 'Jaipur Handloom House',
  contactPerson: 'Kavita Sharma',
  phone: '9829054321',
  city: 'Jaipur',
  state: 'Rajasthan',
  openingBalance: 12500,
};

export interface ShowroomStock {
  products: Record<keyof typeof ARTICLES, Product>;
  /**
   * The supplier of both purchases below. The other supplier and its delivery are not handed back.
   */
  supplier: Supplier;
  verifiedPurchase: Purchase;
  draftPurchase: Purchase;
}

/** Six products from two suppliers. The first delivery is labelled, the second is not, and a third is a draft. */
export async function stockShowroom({ bridge }: Computer, room: StockRoom): Promise<ShowroomStock> {
  const shirt = await seedArticle(room, ARTICLES.shirt);
  const jeans = await seedArticle(room, ARTICLES.jeans);
  const kurta = await seedArticle(room, ARTICLES.kurta);
  const saree = await seedArticle(room, ARTICLES.saree);
  const belt = await seedArticle(room, ARTICLES.belt);
  const socks = await seedArticle(room, ARTICLES.socks);
  const mill = await bridge.suppliers.create(MILL);
  const weaver = await bridge.suppliers.create(WEAVER);
  // The status change needs the id and version that saving answers, so the two calls cannot run
  // side by side.
  const receive = async (input: PurchaseSaveInput) => {
    const { id, version } = await bridge.purchases.save(input);
    return bridge.purchases.changeStatus(id, 'VERIFIED', version);
  };

  await room.openingStock(belt, 8);
  const verifiedPurchase = await receive(bill(mill, 'SBG/2291', [shirt, 4], [jeans, 3], [socks, 24]));
  // Must stay between the two deliveries: moved below the next one, it would pick up those labels
  // too, and no delivery would be left unlabelled.
  await room.printPendingLabels();
  await receive(bill(weaver, 'JH-0874', [kurta, 3], [saree, 5]));
  // Stays a draft because it skips the status change in receive. At cost its goods come to 22,080
  // + 9,200 + 3,120 + 1,040,000 = 1,074,400, nearly all of it from the 400 sarees.
  const draftPurchase = await bridge.purchases.save({
    ...bill(mill, 'SBG/2340', [jeans, 4], [kurta, 2], [belt, 12], [saree, 400]),
    transportCharge: 1250.5,
  });
  // Names the supplier but no purchase. The amount is less than the 49,560 that the goods of the
  // verified purchase cost.
  await bridge.suppliers.createPayment({
    supplierId: mill.id,
    amount: 20000,
    paymentMode: 'BANK_TRANSFER',
    paymentDate: Date.now(),
    referenceNumber: 'UTR 4471902238',
  });
  return { products: { shirt, jeans, kurta, saree, belt, socks }, supplier: mill, verifiedPurchase, draftPurchase };
}

async function seedArticle(room: StockRoom, article: Article): Promise<Product> {
  const { productName, category, brand, cost, price, colors = [], sizes = [], ...fields } = article;
  const pricing = { purchasePrice: cost, sellingPrice: price, marginPercent: marginBetween(cost, price) };
  // Pairs every colour with every size, so the shirt gives 3 × 4 = 12 variants. If either list is
  // missing the result is empty, and the product gets one variant with prices alone.
  const variants = colors.flatMap((color) => sizes.map((size) => ({ ...pricing, color, size })));
  // The remaining article fields are spread last, so they can replace the tax defaults. An article
  // without a brand seeds none and leaves brandId undefined.
  return seedProduct(room, productName, variants.length > 0 ? variants : [pricing], {
    categoryId: await seedMaster(room, 'CATEGORY', category),
    brandId: brand && (await seedMaster(room, 'BRAND', brand)),
    gstRate: 5,
    gstMode: 'INCLUSIVE',
    ...fields,
  });
}

/** That many pieces of every SKU of each product. */
function bill(supplier: Supplier, supplierInvoiceNumber: string, ...lines: [Product, number][]): PurchaseSaveInput {
  const items = lines.flatMap(([{ productName, skus }, quantity], position) =>
    skus.map(({ id, purchasePrice, marginPercent, sellingPrice, mrp }) => ({
      productName,
      productSkuId: id,
      supplierLineNumber: position + 1,
      quantity,
      purchasePrice,
      marginPercent,
      sellingPrice,
      mrp,
    })),
  );
  const { id: supplierId, supplierName } = supplier;
  return { supplierId, supplierName, supplierInvoiceNumber, purchaseDate: localDate(), items };
}
