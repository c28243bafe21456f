/*
 * Connects the payment markup to the shared payment flow and to the table of modes. It holds no
 * payment state, so closing and completing are decided in the flow.
 */
import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { AmountDisplay } from '../controls/amount-display';
import { CashCollection } from './cash-collection';
import { MODE_TABLE } from './mode-table';
import { PaymentFlow } from './payment-flow';
import { PaymentModes } from './payment-modes';

@Component({
  selector: 'app-payment-dialog',
  imports: [UI_KIT, AmountDisplay, CashCollection, PaymentModes],
  templateUrl: './payment-dialog.html',
  styleUrl: './payment-dialog.css',
})
export class PaymentDialog {
  protected readonly payment = inject(PaymentFlow);
  protected readonly modes = MODE_TABLE;
}
