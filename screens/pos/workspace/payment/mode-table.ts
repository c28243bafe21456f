import { type PaymentMode, PAYMENT_MODES } from '#common/sales/bill';

export const COMPLETE_BUTTON = 'pos-payment-complete';
export const CASH_ENTRY = 'pos-payment-cash';

interface ModeEntry {
  icon: string;
  key: string;
  note?: string;
  /** Gets the focus once the mode is chosen. */
  firstControl: string;
  /** How the money of an edited bill goes back. Cash in its place would be missing in the drawer. */
  wayBack: string;
}

/** What the till does with each payment mode. */
export const MODE_TABLE: Record<PaymentMode, ModeEntry> = {
  CASH: { icon: 'cash', key: 'Ctrl+1', firstControl: CASH_ENTRY, wayBack: '' },
  UPI: { icon: 'qr-code', key: 'Ctrl+2', firstControl: 'pos-payment-upi-methods', wayBack: ' by UPI' },
  CARD: {
    icon: 'credit-card',
    key: 'Ctrl+3',
    note: 'Confirm external terminal',
    firstControl: COMPLETE_BUTTON,
    wayBack: ' to the card',
  },
  SPLIT: { icon: 'qr-code', key: 'Ctrl+6', firstControl: CASH_ENTRY, wayBack: '' },
};

export type UpiMethod = 'PAYTM_QR' | 'SMART_POS';

export const UPI_METHODS: { method: UpiMethod; label: string; key: string }[] = [
  { method: 'SMART_POS', label: 'Smart POS', key: 'Ctrl+4' },
  { method: 'PAYTM_QR', label: 'Paytm QR', key: 'Ctrl+5' },
];

/** A split payment is reached through UPI, so the list and the arrow keys leave it out. */
export const LISTED_MODES: readonly PaymentMode[] = PAYMENT_MODES.filter((mode) => mode !== 'SPLIT');
