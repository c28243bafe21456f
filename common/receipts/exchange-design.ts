import type { BillDesign, ElementStyle } from './bill-design.ts';

export const NO_PAYMENT_ROWS = { paymentMethod: false, cashReceived: false, balance: false, upiReference: false };

export const EXCHANGE_NUMBER_STYLE = {
  visible: true,
  fontSize: 20,
  fontWeight: 'NORMAL',
  alignment: 'CENTER',
  topMargin: 3,
  bottomMargin: 8,
} satisfies ElementStyle;

/** An exchange number holds letters, so it prints as CODE128, with the number once beneath it. */
export function asExchangeDesign(design: BillDesign): BillDesign {
  const styles = design.elementStyles ?? {};
  return {
    ...design,
    ...NO_PAYMENT_ROWS,
    policyText: '',
    elementStyles: {
      ...styles,
      barcode: { ...styles['barcode'], visible: true, barcodeType: 'CODE128', barcodeShowHumanReadable: false },
      barcodeText: { ...styles['barcodeText'], ...EXCHANGE_NUMBER_STYLE },
    },
  };
}
