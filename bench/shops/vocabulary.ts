/*
 * Supplies the goods, names and search words from which the benchmark's shops and searches are
 * made up. Each set of words is written as one string that list() splits when the module loads,
 * and articles() turns a string of names into records with common fields. Nothing here changes
 * afterwards.
 */
import type { BarcodeMode } from '#common/catalogue/product';

export interface Article {
  name: string;
  category: string;
  hsnCode: string;
  lowestCost: number;
  sizes: string[];
  barcodeMode: BarcodeMode;
}

/**
 * Splits only at a comma followed by a space, so "Hemline Co" stays one name, and a comma without
 * its space would join two.
 */
const list = (names: string): string[] => names.split(', ');

/**
 * Articles of a group point to the same array of sizes, so changing it at run time would change it
 * for all of them.
 */
const LETTER_SIZES = list('S, M, L, XL, XXL');
const WAIST_SIZES = list('28, 30, 32, 34, 36, 38');
const AGE_SIZES = list('2-3 Y, 4-5 Y, 6-7 Y, 8-9 Y, 10-11 Y');
const ONE_SIZE = list('Free Size');

/**
 * The mode is PER_ITEM unless the last argument is true. Of the groups below, only Dupatta and
 * Stole pass it and become PER_SKU.
 */
function articles(names: string, fields: Omit<Article, 'name' | 'barcodeMode'>, shared = false): Article[] {
  return list(names).map((name) => ({ name, ...fields, barcodeMode: shared ? 'PER_SKU' : 'PER_ITEM' }));
}

/**
 * flat() joins the six groups into one list of 25 articles. An even pick from it favours the
 * groups with more names: 7 in 25 are Women's Wear, 2 in 25 Accessories.
 */
export const ARTICLES = [
  articles('Formal Shirt, Casual Shirt, Polo T-Shirt, Kurta, Waistcoat', {
    category: "Men's Tops",
    hsnCode: '6205',
    lowestCost: 280,
    sizes: LETTER_SIZES,
  }),
  articles('Jeans, Chinos, Trousers, Cargo Shorts', {
    category: "Men's Bottoms",
    hsnCode: '6203',
    lowestCost: 420,
    sizes: WAIST_SIZES,
  }),
  articles('Kurti, Anarkali, Salwar Set, Maxi Dress, Tunic, Palazzo, Nightgown', {
    category: "Women's Wear",
    hsnCode: '6204',
    lowestCost: 320,
    sizes: LETTER_SIZES,
  }),
  articles('Saree, Half Saree, Lehenga', { category: 'Sarees', hsnCode: '5007', lowestCost: 900, sizes: ONE_SIZE }),
  articles('Frock, Dungarees, Pyjama Set, Hoodie', {
    category: 'Children',
    hsnCode: '6209',
    lowestCost: 180,
    sizes: AGE_SIZES,
  }),
  articles('Dupatta, Stole', { category: 'Accessories', hsnCode: '6214', lowestCost: 60, sizes: ONE_SIZE }, true),
].flat();

export const FABRICS = list('Cotton, Linen, Rayon, Silk, Khadi, Chiffon, Georgette, Twill, Crepe, Chanderi, Muslin');

export const PATTERNS = list(
  'Plain, Striped, Checked, Floral, Embroidered, Block Print, Ikat, Paisley, Polka Dot, Bandhani, Zari Border, Dobby',
);

export const COLORS = list(
  'Black, White, Navy, Maroon, Olive, Mustard, Teal, Peach, Beige, Sky Blue, Bottle Green, Rust, Lavender, Grey, Red',
);

export const BRANDS = list(
  'Aarohi, Bluekite, Chitrali, Dhaagewala, Evermoor, Falguni, Gulmora, Hemline Co, Inkweave, Juhika, Kalindi, Loomvale',
);

export const SUPPLIER_FAMILIES = list('Agarwal, Balaji, Chettiar, Desai, Ganesh, Kothari, Lakshmi, Mehta, Nair, Patel');
export const SUPPLIER_TRADES = list('Textiles, Garments, Fabrics, Silk House, Hosiery, Traders');
export const SUPPLIER_CITIES = list('Surat, Tiruppur, Jaipur, Ludhiana, Kolkata, Erode, Mumbai');

/**
 * The bills in requests.ts spell out Asha themselves, so a change here does not reach them.
 */
export const CASHIERS = list('Asha, Ravi, Fathima, Joseph');

/** A common text fills the answer at once. For a rare one the whole catalogue has to be gone through. */
export const SEARCH_TEXTS = {
  common: list('sh, kur, saree, cotton, floral, navy'),
  rare: list('1042, 1187, paisley khadi tunic, umbrella, SKU000321'),
};
