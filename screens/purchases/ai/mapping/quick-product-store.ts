import { inject, Injectable, signal } from '@angular/core';
import type { Master } from '#common/catalogue/master';
import type { ProductInput, SkuInput } from '#common/catalogue/product';
import { ProductClient } from '#screens/shared/clients/product-client';
import { sameName, uniqueNames } from '#screens/shared/format/names';
import { Feedback } from '#screens/shared/state/feedback';
import { PurchaseLists } from '../../purchase-lists';
import { ReviewStore } from '../review-store';
import { combinationsOf, hasNames, labelOf, type NameField } from '../rows/name-combinations';
import type { ReviewRow } from '../rows/review-row';
import { pricesOf } from './mapping-skus';
import { MappingStore } from './mapping-store';
import { sizesInRanges } from './names-meant';
import { VariantMasters } from './variant-masters';
import { VariantNamesForm } from './variant-names-form';

const GST_RATE = 5;
/** Goods counted in this unit come in variants. */
const VARIANT_UNIT = 'size';
const SIMPLE_UNIT = 'pcs';

interface ProductDraft {
  newId: string;
  rowId: string;
  productName: string;
  category: Master | undefined;
  unit: Master | undefined;
  isVariant: boolean;
}

/** Makes a product for a line that matches none, and leads on to its mapping. */
@Injectable()
export class QuickProductStore {
  private readonly client = inject(ProductClient);
  private readonly lists = inject(PurchaseLists);
  private readonly review = inject(ReviewStore);
  private readonly mapping = inject(MappingStore);
  private readonly masters = inject(VariantMasters);

  readonly saving = this.review.productSaving;
  readonly feedback = new Feedback();
  /** Set while the dialog is open. */
  readonly productDraft = signal<ProductDraft | null>(null);
  readonly form = new VariantNamesForm((field) => this.knownNames(field));

  openAddProduct(): void {
    const row = this.review.row(this.mapping.mappingRowId());
    if (!row) {
      return;
    }
    const { hints } = row;
    const isVariant = hasNames(hints);
    this.feedback.clear();
    // Of "M-XXL", the AI service may have named just the ends.
    const between = sizesInRanges(row.supplierDescription, this.lists.masterNames('SIZE'));
    const sizeName = hints.sizeName.length > 0 ? uniqueNames([...between, ...hints.sizeName]) : [];
    this.form.reset(combinationsOf({ ...hints, sizeName }));
    this.productDraft.set({
      newId: crypto.randomUUID(),
      rowId: row.id,
      productName: row.productName.trim() || row.supplierDescription.trim(),
      category: this.lists.masters('CATEGORY')[0],
      unit: this.lists.masterNamed('UNIT', isVariant ? VARIANT_UNIT : SIMPLE_UNIT) ?? this.lists.masters('UNIT')[0],
      isVariant,
    });
  }

  close(): void {
    this.productDraft.set(null);
  }

  patch(fields: Partial<ProductDraft>): void {
    this.productDraft.update((draft) => draft && { ...draft, ...fields });
  }

  chooseMaster(field: 'category' | 'unit', master: Master | null): void {
    this.patch({ [field]: master ?? undefined });
    if (master) {
      this.lists.addMissingMaster(master);
    }
    if (field === 'unit' && sameName(master?.name, VARIANT_UNIT)) {
      this.patch({ isVariant: true });
    }
  }

  async saveMiniProduct(): Promise<void> {
    const draft = this.productDraft();
    if (!draft) {
      return;
    }
    await this.saving.run(() =>
      this.feedback.attempt('Product could not be created.', async () => {
        const product = await this.client.create(await this.inputOf(draft));
        this.lists.putProduct(product);
        this.close();
        this.mapping.previewBulkMapping(product);
      }),
    );
  }

  private async inputOf({ newId, rowId, category, unit, isVariant, ...draft }: ProductDraft): Promise<ProductInput> {
    const productName = draft.productName.trim();
    const names = this.form.chosen();
    const row = this.review.row(rowId);
    if (!productName) {
      throw new Error('Product name is required.');
    }
    if (!category || !unit) {
      throw new Error('Select category and unit.');
    }
    if (isVariant && !hasNames(names)) {
      throw new Error('Enter at least one variant value.');
    }
    if (!row) {
      throw new Error('Purchase line no longer exists.');
    }
    return {
      newId,
      productName,
      productType: isVariant ? 'VARIANT' : 'SIMPLE',
      categoryId: category.id,
      unitId: unit.id,
      brandId: null,
      gstRate: GST_RATE,
      gstMode: 'INCLUSIVE',
      barcodeMode: 'PER_ITEM',
      isReturnable: true,
      isActive: true,
      hasModelVariants: names.modelName.length > 0,
      hasColorVariants: names.colorName.length > 0,
      hasSizeVariants: names.sizeName.length > 0,
      skus: await this.skuInputsOf(productName, row),
    };
  }

  private async skuInputsOf(productName: string, row: ReviewRow): Promise<SkuInput[]> {
    const identityOf = this.masters.startLookUp();
    const pricing = { ...pricesOf(row), gstRate: GST_RATE };
    const skus: SkuInput[] = [];
    for (const [displayOrder, combination] of combinationsOf(this.form.chosen()).entries()) {
      const skuLabel = labelOf(combination) || productName;
      skus.push({ skuLabel, ...(await identityOf(combination)), ...pricing, displayOrder, isActive: true });
    }
    return skus;
  }

  private knownNames(field: NameField): string[] {
    return field === 'modelName'
      ? this.review.rows().flatMap((row) => row.hints.modelName)
      : this.lists.masterNames(field === 'colorName' ? 'COLOR' : 'SIZE');
  }
}
