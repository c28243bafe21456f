/*
 * Sends the bridge's requests one by one while a scanner runs, to find those that hold up a scan.
 * The photo bills come first, then each member that is not left out, with arguments from
 * ladenRequests() where it has them and with none otherwise. One scanner serves both parts and is
 * stopped when they are done. The requests really write, so the shop is changed afterwards.
 */
import { createCanvas } from '@napi-rs/canvas';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { DAY_MS, localDate } from '#common/local-date';
import type { PurchaseSaveInput } from '#common/purchases/purchase';
import { requestMembers } from '#tests/bridge/members';
import type { StubAiService } from '#tests/support/ai-service';
import type { Computer } from '#tests/support/computer';
import type { Figure } from '../figure.ts';
import type { Shelf, ShelvedUnit } from '../shops/shelf.ts';
import { measurePhotos } from './photos.ts';
import { Scanner } from './scanner.ts';

/** These end the application, open a window of the system, or take the database away. */
const LEFT_OUT = ['database.exitApplication', 'database.openBackupFolder', 'database.rebuildFromCloud'];
const LARGEST_LOGO_BYTES = 2 * 1024 * 1024;

/**
 * A union of names such as 'pos.getSale', built from the bridge's own type. The satisfies clause
 * in ladenRequests() checks its keys against it, so a renamed or mistyped member fails to compile
 * instead of quietly going out without its arguments.
 */
type MemberName = {
  [Group in keyof DesktopBridge]: `${Group}.${keyof DesktopBridge[Group] & string}`;
}[keyof DesktopBridge];

/** Needs no large shop to be tried. */
export async function measureRequests(
  { address, bridge }: Computer,
  barcodes: string[],
  shelf: Shelf,
  reader: StubAiService,
): Promise<Figure[]> {
  await using scanner = new Scanner(address, barcodes);
  return [...(await measurePhotos(scanner, bridge, reader)), ...(await measureEveryMember(scanner, bridge, shelf))];
}

/**
 * Sends every request of the page object once, and lists the one of each group behind which a scan waited longest. The
 * requests with much to carry or to look up get it from the shop. The others go without, as most reads do.
 */
async function measureEveryMember(scanner: Scanner, bridge: DesktopBridge, shelf: Shelf): Promise<Figure[]> {
  // Awaited before the loop, so that the lookups of ids and the making of the logo fall into no
  // request's figure.
  const laden: Partial<Record<string, () => Promise<unknown>>> = await ladenRequests(bridge, shelf);
  const longest = new Map<string, Figure>();
  for (const { name, call } of requestMembers(bridge).filter((member) => !LEFT_OUT.includes(member.name))) {
    // A request sent without arguments may well be refused, and that is ignored. A laden one is
    // expected to succeed, so its failure ends the run.
    const request = laden[name] ?? (() => call().catch(() => undefined));
    // The answer is dropped with void, because during() would take a number for the time that the
    // work took. The first figure is the wait of the scans.
    const [figure] = await scanner.during(name, async () => void (await request()));
    const [group = ''] = name.split('.');
    // Only a longer wait replaces the one that is held, so the earlier request wins a tie, and a
    // group whose waits were all 0 is not listed.
    if (figure && (figure.samples[0] ?? 0) > (longest.get(group)?.samples[0] ?? 0)) {
      longest.set(group, figure);
    }
  }
  // The name shows both group and culprit, as in "Any request of pos: pos.getSale".
  return [...longest].map(([group, figure]) => ({ ...figure, name: `Any request of ${group}: ${figure.name}` }));
}

/**
 * Gathers ids and payloads from the shop and returns the requests as functions, so that nothing in
 * them is sent until measureEveryMember() calls it.
 */
async function ladenRequests(bridge: DesktopBridge, shelf: Shelf) {
  const { barcodeCenter, inventory, masters, pos, products, purchases, shopProfile, suppliers } = bridge;
  const unit = shelf.look();
  const [supplier] = await suppliers.search({});
  const [purchase] = await purchases.search({ limit: 1 });
  const lastYear = { start: Date.now() - 365 * DAY_MS, end: Date.now() };
  const {
    rows: [bill],
  } = await pos.salesHistory(lastYear);
  const [supplierId, purchaseId, saleId] = [supplier?.id ?? '', purchase?.id ?? '', bill?.id ?? ''];
  // look() leaves its unit on the shelf, so the same SKU can fill more than one of the 100 lines.
  // Only the name, SKU and price are used, so it does not matter if the unit is sold later.
  const delivery = deliveryOf(
    supplierId,
    Array.from({ length: 100 }, () => shelf.look()),
  );
  // The given length makes concat() fill up with zero bytes after the small picture, so the logo
  // is exactly 2 MiB before base64 and still begins as a real PNG.
  const logo = Buffer.concat([createCanvas(300, 300).toBuffer('image/png')], LARGEST_LOGO_BYTES).toString('base64');
  // A function, not a value, because each sale must take 20 units that no other has sold. With the
  // write-off of one unit, the requests below take 41 units off the shelf.
  const sale = () => ({ items: shelf.takeRows(20), cashier: 'Asha' });

  return {
    'shopProfile.save': () =>
      shopProfile.save({ shopName: 'Meera Textiles', logoPath: `data:image/png;base64,${logo}` }),
    'masters.search': () => masters.search({ masterType: 'COLOR' }),
    'products.getById': () => products.getById(unit.productId),
    'products.getSkus': () => products.getSkus(unit.productId),
    'products.deletePreview': () => products.deletePreview(unit.productId),
    'suppliers.getById': () => suppliers.getById(supplierId),
    'suppliers.getUsage': () => suppliers.getUsage(supplierId),
    'suppliers.getCurrentBalance': () => suppliers.getCurrentBalance(supplierId),
    'suppliers.listPayments': () => suppliers.listPayments(supplierId),
    'purchases.getById': () => purchases.getById(purchaseId),
    'purchases.save': () => purchases.save(delivery),
    'purchases.changeStatus': async () => {
      // The change of status needs the id and version of a saved purchase, so a fresh one is saved
      // first, and the wait covers both requests.
      const { id, version } = await purchases.save(delivery);
      await purchases.changeStatus(id, 'VERIFIED', version);
    },
    'inventory.getStockBatches': () => inventory.getStockBatches(),
    'inventory.getCorrectionVariants': () => inventory.getCorrectionVariants(unit.productId),
    'inventory.addItems': () =>
      inventory.addItems({
        productSkuId: unit.skuId,
        quantity: 100,
        purchasePrice: 100,
        sellingPrice: 200,
        reason: 'Found',
      }),
    'inventory.createAdjustment': () =>
      inventory.createAdjustment({ productItemId: shelf.take().id, targetStatus: 'LOST', notes: 'Gone' }),
    'pos.searchProducts': () => pos.searchProducts('cotton'),
    'pos.getAvailableProductItems': () => pos.getAvailableProductItems(unit.skuId),
    'pos.completeSale': () => pos.completeSale({ ...sale(), paymentMode: 'CASH' }),
    'pos.createBill': () => pos.createBill(sale()),
    'pos.salesHistory': () => pos.salesHistory(lastYear),
    'pos.getSale': () => pos.getSale(saleId),
    'pos.cashSessionHistory': () => pos.cashSessionHistory(lastYear.start, lastYear.end),
    'barcodeCenter.search': () => barcodeCenter.search({ query: 'cotton' }),
  } satisfies Partial<Record<MemberName, () => Promise<unknown>>>;
}

/** Five units of each. */
function deliveryOf(supplierId: string, units: ShelvedUnit[]): PurchaseSaveInput {
  // With 100 units this makes 100 lines and 500 pieces. The purchase price is half the selling
  // price, so a unit priced at 600 is bought for 300.
  const items = units.map(({ productName, skuId, unitPrice }) => ({
    productName,
    productSkuId: skuId,
    quantity: 5,
    purchasePrice: unitPrice / 2,
    sellingPrice: unitPrice,
    mrp: unitPrice,
  }));
  return { supplierId, purchaseDate: localDate(), items };
}
