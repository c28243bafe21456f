/*
 * Shows where an item comes from as a single flex row. The second span does not shrink but is
 * capped so that 5ch remain for the product name, and the host's tooltip repeats everything with
 * the full SKU label.
 */
import { Component, computed, input } from '@angular/core';
import { shortSkuLabel } from './short-sku-label';

/** "Product · variant · source" on one line, where a long product name gives way first. */
@Component({
  selector: 'app-item-origin',
  template: `
    <span class="om-truncate">{{ productName() }}</span>
    <span class="rest om-truncate">&nbsp;· {{ variant() }} · {{ sourceLabel() }}</span>
  `,
  styles: `
    :host {
      display: flex;
      color: var(--om-text-muted);
      font-size: var(--om-text-sm);
    }
    .rest {
      flex: none;
      max-width: calc(100% - 5ch);
    }
  `,
  host: { '[title]': 'productName() + " · " + skuLabel() + " · " + sourceLabel()' },
})
export class ItemOrigin {
  readonly productName = input.required<string>();
  readonly skuLabel = input.required<string>();
  readonly sourceLabel = input.required<string>();

  /**
   * Recomputed when either input changes, because the short label is derived from both.
   */
  protected readonly variant = computed(() =>
    shortSkuLabel({ skuLabel: this.skuLabel(), productName: this.productName() }),
  );
}
