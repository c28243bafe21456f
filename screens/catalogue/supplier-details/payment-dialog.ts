import { Component, inject } from '@angular/core';
import { SUPPLIER_PAYMENT_MODES } from '#common/catalogue/supplier';
import { DatePicker } from '#screens/shared/ui/date-picker';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PAYMENT_MODE_LABELS } from './payment-modes';
import { PaymentStore } from './payment-store';
import { SupplierDetailsStore } from './supplier-details-store';

@Component({
  selector: 'app-supplier-payment-dialog',
  imports: [UI_KIT, DatePicker],
  providers: [PaymentStore],
  templateUrl: './payment-dialog.html',
})
export class PaymentDialog {
  protected readonly details = inject(SupplierDetailsStore);
  protected readonly store = inject(PaymentStore);
  protected readonly modes = SUPPLIER_PAYMENT_MODES;
  protected readonly modeLabels = PAYMENT_MODE_LABELS;
}
