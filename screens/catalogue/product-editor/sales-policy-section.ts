/*
 * Connects the sales policy template to the form in the shared ProductFormStore and lists the GST
 * percentages for it.
 */
import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { ProductFormStore } from './product-form-store';

@Component({
  selector: 'app-sales-policy-section',
  imports: [UI_KIT],
  templateUrl: './sales-policy-section.html',
})
export class SalesPolicySection {
  protected readonly store = inject(ProductFormStore);
  protected readonly form = this.store.form;
  protected readonly gstRates = [0, 5, 18, 40];
}
