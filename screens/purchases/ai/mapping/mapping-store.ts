import { computed, inject, Injectable, signal } from '@angular/core';
import { namedIn } from '#common/catalogue/name-words';
import type { Product, ProductSku } from '#common/catalogue/product';
import { failureText } from '#screens/shared/format/failure-text';
import { containsText, includesName, namedFirst, sameName } from '#screens/shared/format/names';
import { Timer } from '#screens/shared/state/timer';
import { PurchaseLists, SEARCH_DELAY_MS } from '../../purchase-lists';
import { ReviewStore } from '../review-store';
import {
  activeSkus,
  combinationsOf,
  hasNames,
  MAPPING_COMBINATION_LIMIT,
  NAME_FIELDS,
  type NameCombination,
  type NameField,
  namesIn,
  NO_NAMES,
  type VariantNames,
} from '../rows/name-combinations';
import type { ReviewRow } from '../rows/review-row';
import { isValidValue } from '../rows/row-edits';
import { applyProductVariantToRow } from '../rows/row-mapping';
import { selectedRowSkus } from '../rows/row-variants';
import { StructureTableStore } from '../table/structure-table-store';
import { MappingSkus } from './mapping-skus';
import { namesMeant, openNamesNote } from './names-meant';
import { VariantNamesForm } from './variant-names-form';

const MATCH_LIMIT = 12;
interface MappingSelection {
  product: Product;
  sourceRowId: string;
  /** The source row and the unmapped rows of the same wording. */
  rowIds: string[];
  serialNumbers: number[];
  wording: string;
}

/** Finding a row's product, and choosing which of its variants the row covers. */
@Injectable()
export class MappingStore {
  private readonly review = inject(ReviewStore);
  private readonly lists = inject(PurchaseLists);
  private readonly table = inject(StructureTableStore);
  private readonly skus = inject(MappingSkus);
  private readonly timer = new Timer();
  /** The last text that the core was asked for, and the products that it found. */
  private readonly fetched = signal<{ text: string; ids: readonly string[] }>({ text: '', ids: [] });

  readonly saving = this.review.productSaving;
  readonly productError = signal('');
  /** What the proposal goes beyond the bill. */
  readonly openNames = signal('');
  /** The row whose search dialog is open. */
  readonly mappingRowId = signal<string | null>(null);
  readonly searchText = signal('');
  readonly searching = computed(() => this.fetched().text !== this.searchText());
  /** Set while the review dialog is open. */
  readonly mappingVariantSelection = signal<MappingSelection | null>(null);
  readonly form = new VariantNamesForm((field) => this.knownNames(field));

  readonly mappingMatches = computed(() => {
    const products = this.lists.activeProducts();
    // A bill's wording goes on with a size or a color. What the core finds is added below, and moves nothing.
    const isInText = namedIn([this.searchText()]);
    const inText = products
      .filter(({ productName }) => isInText(productName))
      .sort((first, second) => second.productName.length - first.productName.length);
    const fetchedIds = this.searching() ? [] : this.fetched().ids;
    const found = products.filter(
      (product) =>
        !inText.includes(product) &&
        (fetchedIds.includes(product.id) ||
          searchedTextsOf(product).some((text) => containsText(text, this.searchText()))),
    );
    return [...inText, ...namedFirst(found, this.searchText())].slice(0, MATCH_LIMIT);
  });
  readonly isCut = computed(() => this.mappingMatches().length === MATCH_LIMIT);

  readonly tooManyCombinations = computed(() => this.form.combinations().length > MAPPING_COMBINATION_LIMIT);

  openProductMapping(row: ReviewRow): void {
    this.search(row.productId ? row.productName : row.supplierDescription);
    this.show(row.id, null);
  }

  search(text: string): void {
    this.searchText.set(text);
    this.timer.after(SEARCH_DELAY_MS, () => this.fetchMatches(text));
  }

  backToSearch(): void {
    this.show(this.mappingVariantSelection()?.sourceRowId ?? null, null);
  }

  close(): void {
    this.show(null, null);
  }

  previewBulkMapping(product: Product): void {
    const source = this.review.row(this.mappingRowId());
    if (!source) {
      return;
    }
    const isAlike = (row: ReviewRow) =>
      !row.productId && row.supplierDescription.trim() && sameName(row.supplierDescription, source.supplierDescription);
    const rows = [source, ...this.review.rows().filter((row) => row !== source && isAlike(row))];
    const isMapped = source.productId === product.id && source.selectedVariantSkuIds;
    const masterNames = { colorName: this.masterNames('colorName'), sizeName: this.masterNames('sizeName') };
    const named = namesMeant(source, product, masterNames);
    this.form.reset(isMapped ? selectedRowSkus(source, product) : proposedVariants(source, product, named));
    this.show(null, {
      product,
      sourceRowId: source.id,
      rowIds: rows.map((row) => row.id),
      serialNumbers: [...new Set(rows.map((row) => row.supplierLineNumber))],
      wording: source.supplierDescription,
    });
    this.openNames.set(!isMapped && this.form.combinations().length > 1 ? openNamesNote(named, product) : '');
    if (hasNames(named) && this.form.combinations().length === 0) {
      const wording = source.supplierDescription;
      this.productError.set(`${product.productName} has no variant like "${wording}". Choose what came, or add it.`);
    }
  }

  async applyMappingVariant(): Promise<void> {
    const selection = this.mappingVariantSelection();
    if (!selection) {
      return;
    }
    let addedSkus = false;
    await this.saving.run(async () => {
      NAME_FIELDS.forEach((field) => this.form.addTyped(field));
      this.productError.set('');
      try {
        const source = this.checkedSourceRow(selection);
        const { product, skus } = await this.skus.ensure(selection.product, this.form.combinations(), source, () => {
          addedSkus = true;
        });
        this.review.updateRows(selection.rowIds, (row) => applyProductVariantToRow(row, product, skus));
        this.table.expandRows(selection.rowIds);
        this.close();
      } catch (failure) {
        const kept = ` ${this.review.wording.linesCapitalized} lines were not mapped. Added variants were kept; review and retry.`;
        this.productError.set(failureText(failure, 'Product mapping could not be saved.') + (addedSkus ? kept : ''));
      }
    });
  }

  private async fetchMatches(text: string): Promise<void> {
    let found: readonly Product[] = [];
    try {
      [found] = await Promise.all([
        this.lists.addProductsFoundBy(text, MATCH_LIMIT),
        this.lists.addProductsNamedIn([text]),
      ]);
    } catch (failure) {
      this.productError.set(failureText(failure, 'Product search failed.'));
    }
    if (text === this.searchText()) {
      this.fetched.set({ text, ids: found.map(({ id }) => id) });
    }
  }

  private checkedSourceRow({ sourceRowId, rowIds }: MappingSelection): ReviewRow {
    const source = this.review.row(sourceRowId);
    if (this.tooManyCombinations()) {
      throw new Error(`Select at most ${MAPPING_COMBINATION_LIMIT} combinations at a time.`);
    }
    if (this.form.combinations().length === 0) {
      throw new Error('Select or add at least one Model, Color or Size value.');
    }
    if (source && !isValidValue('purchasePrice', source.purchasePrice)) {
      throw new Error('Enter a valid purchase price of zero or more in the table before mapping.');
    }
    if (!source || rowIds.some((id) => !this.review.row(id))) {
      throw new Error(`A ${this.review.wording.lines} line has changed. Go back and select the product again.`);
    }
    return source;
  }

  private masterNames(field: 'colorName' | 'sizeName'): string[] {
    return this.lists.masterNames(field === 'colorName' ? 'COLOR' : 'SIZE');
  }

  private knownNames(field: NameField): (string | null)[] {
    const product = this.lists.product(this.mappingVariantSelection()?.product.id ?? null);
    const namesOf = (owner: Product | undefined) => activeSkus(owner).map((sku) => sku[field]);
    const others = field === 'modelName' ? this.lists.products().flatMap(namesOf) : this.masterNames(field);
    return [...namesOf(product), ...others];
  }

  private show(searchedRowId: string | null, selection: MappingSelection | null): void {
    this.mappingRowId.set(searchedRowId);
    this.mappingVariantSelection.set(selection);
    this.productError.set('');
  }
}

function searchedTextsOf(product: Product): string[] {
  const skuTexts = activeSkus(product).flatMap((sku) => [sku.skuCode, sku.skuLabel]);
  return [product.productName, product.productCode, ...skuTexts];
}

/** Those that the bill names, else all that the product has. */
function proposedVariants(row: ReviewRow, product: Product, named: VariantNames): readonly NameCombination[] {
  if (product.productType === 'SIMPLE') {
    return combinationsOf(NO_NAMES);
  }
  const own = namesIn(activeSkus(product));
  // The AI service read the whole variant, which may be new to the product.
  const isReadInFull = NAME_FIELDS.every((field) => own[field].length === 0 || row.hints[field].length > 0);
  return isReadInFull && hasNames(named) ? combinationsOf(named) : skusNamed(named, product);
}

/** None when the product lacks one of the names, alone or beside the others. */
function skusNamed(names: VariantNames, product: Product): readonly ProductSku[] {
  const skus = activeSkus(product).filter((sku) =>
    NAME_FIELDS.every((field) => names[field].length === 0 || includesName(names[field], sku[field])),
  );
  const found = namesIn(skus);
  const hasAll = NAME_FIELDS.every((field) => names[field].every((name) => includesName(found[field], name)));
  return hasAll ? skus : [];
}
