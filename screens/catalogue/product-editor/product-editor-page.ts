/*
 * Creates a product, or edits the one whose id is in the route. The page provides its own
 * ProductFormStore, which it shares with the form inside it and which lasts as long as the page.
 * The variant masters are loaded in both cases, the product only when there is an id. The form
 * reports a save to handleSaved, which stays for the next product or returns to the list.
 */
import { Component, ElementRef, inject, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import type { ConfirmsLeave } from '#screens/shared/access/guards';
import { LayoutPreferenceService } from '#screens/shared/session/layout-preference-service';
import { Feedback } from '#screens/shared/state/feedback';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import { injectLeaveQuestion } from '#screens/shared/state/unsaved-work';
import { UI_KIT } from '#screens/shared/ui-kit';
import { ProductForm, type ProductSaved } from './product-form';
import { ProductFormStore } from './product-form-store';

@Component({
  selector: 'app-product-editor-page',
  imports: [UI_KIT, ProductForm],
  providers: [ProductFormStore],
  templateUrl: './product-editor-page.html',
  host: { class: 'om-page' },
})
export class ProductEditorPage implements ConfirmsLeave {
  private readonly router = inject(Router);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly store = inject(ProductFormStore);

  /**
   * Takes a function, so the store is asked when the user leaves and not when the page is built.
   */
  readonly confirmLeave = injectLeaveQuestion(() => this.store.isUnsaved());

  /**
   * Read once from the snapshot, so title, loading and navigation agree on whether this is an
   * edit.
   */
  protected readonly productId = inject(ActivatedRoute).snapshot.paramMap.get('id');
  protected readonly title = this.productId ? 'Edit Product' : 'New Product';
  protected readonly feedback = new Feedback();
  protected readonly loading = signal(false);

  constructor() {
    inject(LayoutPreferenceService).setLayoutMode('WORKSPACE');
    void this.store.variants.loadVariantMasters();
    const { productId } = this;
    if (productId) {
      void this.load(productId);
      // Reads again only while there is no product and no load is running, so a product already in
      // the form is not loaded over the user's changes.
      readOnceConnected(
        () => !this.store.product() && !this.loading(),
        () => this.load(productId),
      );
    }
  }

  /** The address holds the place in the list. */
  protected goBack(): void {
    void this.router.navigate(['/products'], { queryParamsHandling: 'preserve' });
  }

  protected handleSaved({ product, createAnother }: ProductSaved): void {
    if (createAnother) {
      this.feedback.succeed(`${product.productName} saved. You can add the next product.`);
      this.host.scrollIntoView({ behavior: 'smooth' });
    } else {
      const successMessage = `${product.productName} saved successfully.`;
      // The search before need not find a new product.
      const queryParamsHandling = this.productId ? 'preserve' : 'replace';
      // The message travels in the navigation state, since this page and its feedback are gone
      // once the list shows.
      void this.router.navigate(['/products'], { state: { successMessage }, queryParamsHandling });
    }
  }

  private async load(id: string): Promise<void> {
    this.loading.set(true);
    await this.feedback.attempt('Unable to load the product.', async () => {
      // A falsy answer means the product does not exist and gets its own message; a load that
      // throws is left to attempt and its general one.
      if (!(await this.store.load(id))) {
        this.feedback.refuse('The selected product could not be found.');
      }
    });
    // Reached after a failed load as well, as long as attempt does not rethrow, and
    // readOnceConnected can then try again.
    this.loading.set(false);
  }
}
