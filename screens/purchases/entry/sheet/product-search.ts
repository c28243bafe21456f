import { Component, type ElementRef, inject, signal, viewChild } from '@angular/core';
import type { Product } from '#common/catalogue/product';
import { UI_KIT } from '#screens/shared/ui-kit';
import { injectAfterRender } from '#screens/shared/ui/focus';
import { ProductSearchStore } from './product-search-store';

@Component({
  selector: 'app-product-search',
  imports: [UI_KIT],
  templateUrl: './product-search.html',
  styleUrl: './product-search.css',
  host: { class: 'om-anchor' },
})
export class ProductSearch {
  protected readonly store = inject(ProductSearchStore);
  protected readonly open = signal(false);
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  private readonly list = viewChild<ElementRef<HTMLElement>>('list');
  private readonly afterRender = injectAfterRender();

  protected showResults(): void {
    this.open.set(true);
    this.store.highlighted.set(0);
  }

  protected onInput(text: string): void {
    this.open.set(true);
    this.store.onProductQuery(text);
  }

  protected handleProductSearchKeydown(event: KeyboardEvent): void {
    if (event.key === 'Escape') {
      this.open.set(false);
    } else if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      event.preventDefault();
      this.moveHighlight(event.key === 'ArrowDown' ? 1 : -1);
    } else if (event.key === 'Enter') {
      void this.store.addHighlighted().then(() => this.followNewLine());
    }
  }

  protected async add(product: Product): Promise<void> {
    await this.store.addProduct(product);
    this.followNewLine();
  }

  protected kindOf(product: Product): string {
    return product.productType === 'VARIANT' ? `${product.skus.length} Variants` : 'Simple';
  }

  private moveHighlight(step: 1 | -1): void {
    this.open.set(true);
    this.store.moveHighlight(step);
    this.afterRender(() => {
      this.list()?.nativeElement.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: 'nearest' });
    });
  }

  /** Each added line pushes the search down the page. */
  private followNewLine(): void {
    const field = this.field().nativeElement;
    field.value = this.store.text();
    this.afterRender(() => {
      if (document.activeElement === field) {
        field.scrollIntoView({ block: 'nearest' });
      }
    });
  }
}
