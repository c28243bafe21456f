import { PAYMENT_MODES } from '#common/sales/bill';
import { COMPLETE_BUTTON, MODE_TABLE, UPI_METHODS } from '../payment/mode-table';
import type { PaymentFlow } from '../payment/payment-flow';
import { arrowStep, isTillKey, type KeyEffect, type KeyPress, NOTHING } from './key-press';

const CHOOSING = '[aria-modal] button';
/** Somebody has gone there. A UPI method and "Complete & Print" get the focus by themselves. */
const PAYING = `[type="checkbox"], button:not(#${COMPLETE_BUTTON}, #${MODE_TABLE.UPI.firstControl} > [id])`;

export function paymentKeyEffect(payment: PaymentFlow, press: KeyPress): KeyEffect {
  const step = arrowStep(press);
  const isChoosingMode = payment.tender.paymentStep() === 'MODE';
  if (press.ctrl && press.digit) {
    return modeShortcut(payment, press.digit);
  }
  if (press.key === 'Escape') {
    return () => payment.goBack();
  }
  if (isChoosingMode && step) {
    return () => payment.movePaymentSelection(step);
  }
  if (isChoosingMode && press.key === 'Enter') {
    return () => payment.selectPaymentOption();
  }
  if (press.key === ' ') {
    const pressesControl = press.target?.matches(isChoosingMode ? CHOOSING : PAYING);
    return pressesControl ? undefined : () => payment.completePayment();
  }
  return isTillKey(press) ? NOTHING : undefined;
}

function modeShortcut(payment: PaymentFlow, digit: number): KeyEffect {
  const key = `Ctrl+${digit}`;
  const mode = PAYMENT_MODES.find((name) => MODE_TABLE[name].key === key);
  const upi = UPI_METHODS.find((option) => option.key === key);
  if (mode) {
    return () => payment.selectPaymentOption(mode);
  }
  return upi ? () => payment.selectUpiMethod(upi.method, { focusComplete: true }) : NOTHING;
}
