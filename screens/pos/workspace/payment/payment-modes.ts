import { Component, computed, inject } from '@angular/core';
import { type PaymentMode, PAYMENT_MODE_TEXTS } from '#common/sales/bill';
import { UI_KIT } from '#screens/shared/ui-kit';
import { LISTED_MODES, MODE_TABLE, UPI_METHODS } from './mode-table';
import { PaymentFlow } from './payment-flow';

@Component({
  selector: 'app-payment-modes',
  imports: [UI_KIT],
  templateUrl: './payment-modes.html',
  styleUrl: './payment-modes.css',
  host: { class: 'om-stack om-gap-2', role: 'group', 'aria-label': 'Payment Mode' },
})
export class PaymentModes {
  protected readonly payment = inject(PaymentFlow);
  protected readonly step = this.payment.tender.paymentStep;
  protected readonly usesUpi = computed(() => this.step() === 'UPI' || this.step() === 'SPLIT');
  protected readonly choices = LISTED_MODES.map((mode) => ({
    mode,
    label: PAYMENT_MODE_TEXTS[mode].label,
    ...MODE_TABLE[mode],
  }));
  protected readonly upiMethods = UPI_METHODS;
  protected readonly splitKey = MODE_TABLE.SPLIT.key;

  protected isHighlighted(mode: PaymentMode): boolean {
    return this.step() === 'MODE' && this.payment.highlightedPaymentMode() === mode;
  }
}
