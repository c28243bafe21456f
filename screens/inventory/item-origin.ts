import { Component, computed, input } from '@angular/core';

/** A SKU's label usually starts with its product's name; beside that name only the rest needs the room. */
export function shortSkuLabel(skuLabel: string, productName: string): string {
  const prefix = `${productName} - `;
  return skuLabel.startsWith(prefix) ? skuLabel.slice(prefix.length) : skuLabel;
}

/** "Product · variant · source" on one line, where a long product name gives way first. */
@Component({
  selector: 'app-item-origin',
  template: `
    <span class="product om-truncate">{{ productName() }}</span>
    <span class="om-truncate">&nbsp;· {{ variant() }} · {{ sourceLabel() }}</span>
  `,
  styles: `
    :host {
      display: flex;
      color: var(--om-text-muted);
      font-size: var(--om-text-sm);
    }
    .product {
      flex-shrink: 1000;
      min-width: 5ch;
    }
  `,
  host: { '[title]': 'productName() + " · " + skuLabel() + " · " + sourceLabel()' },
})
export class ItemOrigin {
  readonly productName = input.required<string>();
  readonly skuLabel = input.required<string>();
  readonly sourceLabel = input.required<string>();

  protected readonly variant = computed(() => shortSkuLabel(this.skuLabel(), this.productName()));
}
