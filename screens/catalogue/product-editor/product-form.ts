/*
 * Shows one product form on top of ProductFormStore, which owns the form state and the product. A
 * save goes to the store first; only when that gives back a product is the event emitted that
 * tells the parent. If another product is to follow, the form is reset and the name focused before
 * the event goes out.
 */
import { Component, computed, type ElementRef, inject, output, viewChild } from '@angular/core';
import type { Product } from '#common/catalogue/product';
import { MasterPicker } from '#screens/shared/masters/master-picker';
import { injectAfterRender } from '#screens/shared/ui/focus';
import { UI_KIT } from '#screens/shared/ui-kit';
import { type Fact, FactList } from '#screens/shared/ui/fact-list';
import { PinnedFeedback } from '#screens/shared/ui/pinned-feedback';
import { PricingSections } from './pricing-sections';
import { ProductFormStore } from './product-form-store';
import { SalesPolicySection } from './sales-policy-section';
import { VariantsSection } from './variants-section';

export interface ProductSaved {
  product: Product;
  createAnother: boolean;
}

@Component({
  selector: 'app-product-form',
  imports: [UI_KIT, FactList, MasterPicker, PinnedFeedback, PricingSections, SalesPolicySection, VariantsSection],
  templateUrl: './product-form.html',
  host: { class: 'om-stack' },
})
export class ProductForm {
  readonly productSaved = output<ProductSaved>();
  readonly cancelled = output();

  protected readonly store = inject(ProductFormStore);
  protected readonly form = this.store.form;
  /**
   * Null while the store has no product, so a product that is still being created has no facts to
   * show.
   */
  protected readonly summary = computed((): Fact[] | null => {
    const product = this.store.product();
    return (
      product && [
        { label: 'Product code', value: product.productCode },
        { label: 'SKUs', value: product.skus.length },
        { label: 'Type', value: this.store.isVariant() ? 'Variant' : 'Simple' },
      ]
    );
  });

  private readonly nameField = viewChild.required<ElementRef<HTMLInputElement>>('nameField');
  private readonly afterRender = injectAfterRender();

  constructor() {
    // Only a form that opens without a product takes the focus; with one, the focus stays where it
    // was.
    if (!this.store.product()) {
      this.focusName();
    }
  }

  protected async save(createAnother: boolean): Promise<void> {
    const product = await this.store.save();
    // No product means that the save did not go through, so what was typed stays and no event is
    // sent.
    if (!product) {
      return;
    }
    if (createAnother) {
      this.store.resetForm();
      this.focusName();
    }
    this.productSaved.emit({ product, createAnother });
  }

  private focusName(): void {
    // The name field is a required view query, which throws if it is read before the view exists,
    // as it would be in the constructor.
    this.afterRender(() => this.nameField().nativeElement.focus({ preventScroll: true }));
  }
}
