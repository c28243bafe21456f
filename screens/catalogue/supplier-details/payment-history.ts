import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { CatalogueRights } from '../shared/catalogue-rights';
import { PAYMENT_MODE_LABELS } from './payment-modes';
import { SupplierDetailsStore } from './supplier-details-store';

@Component({
  selector: 'app-payment-history',
  imports: [UI_KIT],
  templateUrl: './payment-history.html',
  styles: '.file { max-width: 180px; } .reference { overflow-wrap: anywhere; }',
})
export class PaymentHistory {
  protected readonly store = inject(SupplierDetailsStore);
  protected readonly rights = inject(CatalogueRights);
  protected readonly modeLabels = PAYMENT_MODE_LABELS;
}
