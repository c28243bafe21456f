import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { ProductFormStore } from './product-form-store';

/** The default pricing and the initial stock, which show the same three linked prices. */
@Component({
  selector: 'app-pricing-sections',
  imports: [UI_KIT],
  templateUrl: './pricing-sections.html',
  host: { class: 'om-stack' },
})
export class PricingSections {
  protected readonly store = inject(ProductFormStore);
  protected readonly form = this.store.form;
  protected readonly linkedPrices = [
    { name: 'purchasePrice', label: 'Purchase', unit: '₹' },
    { name: 'marginPercent', label: 'Margin %', unit: '%' },
    { name: 'sellingPrice', label: 'Selling', unit: '₹' },
  ] as const;
}
