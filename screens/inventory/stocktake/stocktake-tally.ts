import { computed, signal } from '@angular/core';
import { barcodeLookupCandidates } from '#common/barcodes/barcode-normalizer';
import type { StocktakeItem } from '#common/inventory/stocktake';
import { compareText } from '#common/plain-values';
import { shortSkuLabel } from '../short-sku-label';

interface VariantCount {
  productSkuId: string;
  productName: string;
  label: string;
  shortLabel: string;
  expected: number;
  scanned: number;
}

/** A scan that was not counted, for whoever looks at the shelf afterwards. */
interface RefusedScan {
  id: string;
  barcode: string;
  refusal: string;
  /** Of a replacement label, which stands for any garment of its variant. */
  productSkuId: string | undefined;
}

/** The lists of a count. It may expect the whole shop, so a scan changes only what it touches. */
export class StocktakeTally {
  private readonly expected: readonly StocktakeItem[];
  private readonly scannedIds = new Set<string>();
  private readonly variantPositions: Map<string, number>;

  readonly variants = signal<readonly VariantCount[]>([]);
  /** The latest first. */
  readonly scanned = signal<readonly StocktakeItem[]>([]);
  /** The same, with the refused scans among them. */
  readonly recent = signal<readonly (StocktakeItem | RefusedScan)[]>([]);
  readonly unexpected = computed(() => this.scanned().filter((item) => !item.expected));
  readonly missing = computed(() =>
    this.scanned().length === 0 ? this.expected : this.expected.filter(({ id }) => !this.scannedIds.has(id)),
  );
  /**
   * For a missing item one of its like may hang: with a replacement label, or counted as sold, since a sale by name or by
   * quantity may book another garment than the one that is taken. By the missing item's line, with the barcode that hangs.
   */
  readonly standIns = computed((): ReadonlyMap<string, string> => {
    const hanging = this.recent().filter((scan) =>
      'refusal' in scan ? scan.productSkuId : !scan.expected && scan.originalStatus === 'SOLD',
    );
    const missingOfSku = Map.groupBy(hanging.length > 0 ? this.missing() : [], ({ productSkuId }) => productSkuId);
    return new Map(
      hanging.flatMap(({ productSkuId, barcode }) => {
        const missing = missingOfSku.get(productSkuId ?? '')?.shift();
        return missing ? [[missing.id, barcode]] : [];
      }),
    );
  });

  /** Of the expected items that were scanned in vain, as on a bad network. Those still missing are there all the same. */
  readonly refusedBarcodes = computed((): ReadonlySet<string> => {
    const expected = new Set(this.expected.map(({ barcode }) => barcode));
    const refusals = this.recent().filter((scan) => 'refusal' in scan);
    return new Set(
      refusals.flatMap(({ barcode }) => barcodeLookupCandidates(barcode).find((form) => expected.has(form)) ?? []),
    );
  });

  constructor(items: readonly StocktakeItem[] = []) {
    this.expected = items.filter((item) => item.expected);
    this.variants.set(variantsOf(this.expected));
    this.variantPositions = new Map(this.variants().map(({ productSkuId }, position) => [productSkuId, position]));
    this.addScans(items);
  }

  /** Takes the scans among these lines that it does not know yet. */
  addScans(items: readonly StocktakeItem[]): void {
    const scans = items.filter(({ id, scanned }) => scanned && !this.scannedIds.has(id));
    const variants = this.variants().slice();
    for (const { id, expected, productSkuId } of scans) {
      this.scannedIds.add(id);
      const position = this.variantPositions.get(productSkuId) ?? -1;
      const variant = variants[position];
      if (expected && variant) {
        variants[position] = { ...variant, scanned: variant.scanned + 1 };
      }
    }
    this.variants.set(variants);
    this.scanned.update((earlier) => scans.concat(earlier));
    this.recent.update((earlier) => [...scans, ...earlier]);
  }

  addRefusal(refused: Omit<RefusedScan, 'id'>): void {
    this.recent.update((earlier) => [{ id: `refused-${earlier.length}`, ...refused }, ...earlier]);
  }
}

function variantsOf(expected: readonly StocktakeItem[]): VariantCount[] {
  const variants = new Map<string, VariantCount>();
  for (const item of expected) {
    const variant = variants.get(item.productSkuId) ?? emptyCount(item);
    variant.expected++;
    variants.set(item.productSkuId, variant);
  }
  return [...variants.values()].sort(
    (left, right) => compareText(left.productName, right.productName) || compareText(left.label, right.label),
  );
}

function emptyCount({ productSkuId, productName, variant }: StocktakeItem): VariantCount {
  return {
    productSkuId,
    productName,
    label: variant,
    shortLabel: shortSkuLabel({ skuLabel: variant, productName }),
    expected: 0,
    scanned: 0,
  };
}
