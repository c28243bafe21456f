import { PAYMENT_MODES } from '#common/sales/bill';
import { MODE_TABLE, UPI_METHODS } from '../payment/mode-table';
import type { PaymentFlow } from '../payment/payment-flow';
import { arrowStep, isTillKey, type KeyEffect, type KeyPress, NOTHING } from './key-press';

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
    // The buttons with an id are those that may get the focus by themselves: behind them Space completes the payment.
    const pressesControl = press.target?.matches(
      isChoosingMode ? '[aria-modal] button' : '[type="checkbox"], button:not([id])',
    );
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
