/*
 * Fits a bill template's design to the standard look or to the scenario it is printed for. The
 * exported functions reset the barcode parts, copy sizes and styles from a standard template, or
 * lay one scenario's switches and element styles over the design. Each builds a new design object
 * and assigns it to the template it was given, so the result is read from that argument and
 * nothing is returned or stored. Element styles are untyped data and pass through the small
 * readers at the end before they are merged.
 */
import { isRecord } from '#common/plain-values';
import { EXCHANGE_NUMBER_STYLE, NO_PAYMENT_ROWS } from '#common/receipts/exchange-design';
import type { BillTemplate, TemplateDesign } from '#common/templates/template';

type Members = Record<string, unknown>;

/** What a scenario prints, whatever the standard bill shows. */
interface ScenarioRules {
  /**
   * Spread after the template's own settings and NO_PAYMENT_ROWS, so a value here wins over both.
   */
  settings: Members;
  /**
   * Hidden before the styles are laid on, so an element named in both takes its final visibility
   * from its style.
   */
  hide: string[];
  /** Values laid over the elements' own styles. */
  styles: Record<string, Members>;
}

/**
 * The top-level settings a target takes over. Switches such as itemTable or footerText are left
 * out, which is how the target keeps them. The element styles need a merge of their own and are
 * not listed either.
 */
const VISUAL_SETTINGS = [
  'billRowWidths',
  'itemColumnWidths',
  'moneyRowWidths',
  'exchangeValidRowWidths',
  'rowStyles',
  'logoPosition',
  'logoSize',
  'shopNameFontSize',
  'addressFontSize',
  'phoneFontSize',
  'gstFontSize',
  'invoiceMetaFontSize',
  'itemFontSize',
  'itemLineSpacing',
  'separatorSpacing',
  'subtotalFontSize',
  'grandTotalFontSize',
  'footerFontSize',
  'footerAlignment',
  'footerLineSpacing',
  'footerTopMargin',
  'footerBottomMargin',
  'policyFontSize',
  'policyLineSpacing',
  'policyTopMargin',
  'policyBottomMargin',
  'headerTopMargin',
  'headerBottomMargin',
  'barcode',
];

const SHOWN = { visible: true };

const STANDARD_BARS = {
  visible: true,
  alignment: 'CENTER',
  barcodeType: 'EAN13',
  barcodeWidth: 300,
  barcodeHeight: 90,
  barcodeModuleWidth: 3,
  topMargin: 0,
  bottomMargin: 0,
};

/**
 * The barcode element prints its own readable number here, and the separate barcodeText element is
 * hidden. EXCHANGE_RECEIPT turns the first off and styles barcodeText instead.
 */
const STANDARD_BARCODE_STYLES = {
  barcode: {
    ...STANDARD_BARS,
    barcodeShowHumanReadable: true,
    barcodeTextFontSize: 40,
    barcodeTextWeight: 'BOLD',
    barcodeTextGap: 5,
    barcodeShowLargeText: true,
    barcodeLargeTextFontSize: 20,
    barcodeLargeTextWeight: 'NORMAL',
    barcodeLargeTextGap: 3,
  },
  barcodeText: {
    visible: false,
    fontSize: 40,
    fontWeight: 'BOLD',
    alignment: 'CENTER',
    letterSpacing: 0,
    lineSpacing: 1.2,
    topMargin: 15,
    bottomMargin: 20,
  },
};

/**
 * Hidden in each scenario, in addition to what its own hide list names.
 */
const PAYMENT_ELEMENTS = [
  ...['paymentMethodLabel', 'paymentMethodValue', 'cashReceivedLabel', 'cashReceivedAmount'],
  ...['upiReferenceLabel', 'upiReferenceValue', 'balanceLabel', 'balanceAmount'],
];
const POLICY_FRAME = ['policyTitle', 'policyValidUntil', 'policyValidUntilLabel', 'policyValidUntilDate'];

/**
 * Checking with satisfies keeps the exact keys, so the role parameter below accepts just these
 * names. The flatMap calls build element names in pairs: 'name' gives nameHeader and nameValue,
 * 'tax' gives taxLabel and taxAmount.
 */
const SCENARIOS = {
  PAYMENT_TOKEN: {
    settings: {
      ...switches(false, ['address', 'phone', 'gstNumber', 'cashier', 'itemTable', 'footerText']),
      ...switches(false, ['subtotal', 'discount', 'tax', 'roundOff']),
      ...switches(true, ['total', 'barcode']),
      policyText: 'PAY AT CASH COUNTER',
      exchangePeriodDays: 0,
    },
    hide: [
      ...['address', 'phone', 'gst', 'footer', 'barcodeText', ...POLICY_FRAME],
      ...['name', 'price', 'qty', 'total'].flatMap((column) => [`${column}Header`, `${column}Value`]),
      ...['subtotal', 'discount', 'tax', 'roundOff'].flatMap((row) => [`${row}Label`, `${row}Amount`]),
    ],
    styles: { policyText: SHOWN, separatorBeforePolicy: SHOWN, barcode: SHOWN },
  },
  BILL_UNPAID: {
    settings: { ...switches(true, ['itemTable', 'subtotal', 'total', 'barcode']), policyText: '' },
    hide: [...POLICY_FRAME, 'policyText', 'separatorBeforePolicy', 'barcodeText'],
    styles: { barcode: SHOWN },
  },
  EXCHANGE_RECEIPT: {
    settings: {
      ...switches(true, ['itemTable', 'subtotal', 'total', 'barcode', 'footerText']),
      ...switches(false, ['discount', 'tax', 'roundOff']),
      policyText: '',
    },
    hide: [...POLICY_FRAME, 'policyText'],
    styles: {
      barcode: { ...STANDARD_BARS, barcodeShowHumanReadable: false },
      barcodeText: EXCHANGE_NUMBER_STYLE,
    },
  },
} satisfies Record<string, ScenarioRules>;

/**
 * Both barcode entries are replaced whole, so members a template had added to them are gone
 * afterwards. The clone keeps later edits of a template out of the shared constant.
 */
export function restoreStandardBillBarcode(template: BillTemplate): void {
  const elementStyles = { ...stylesOf(template.design), ...structuredClone(STANDARD_BARCODE_STYLES) };
  template.design = { ...template.design, barcode: true, elementStyles };
}

/** The target takes the standard's sizes, widths and styles, and keeps its own choice of what is shown. */
export function applyStandardBillVisuals(target: BillTemplate, standard: BillTemplate): void {
  // Cloned so that the two templates share no nested object, and editing one cannot change the
  // other.
  const source = structuredClone(standard.design);
  const design = { ...target.design };
  for (const setting of VISUAL_SETTINGS) {
    // A setting the standard lacks leaves the target's value in place.
    if (source[setting] !== undefined) design[setting] = source[setting];
  }
  const elementStyles = stylesOf(design);
  for (const [element, style] of Object.entries(stylesOf(source))) {
    // A target of { visible: false, fontSize: 20 } and a standard of { visible: true, fontSize: 30
    // } give { visible: false, fontSize: 30 }. Without a boolean of its own the target takes the
    // standard's visibility too. Elements known only to the target stay as they are.
    const { visible } = membersOf(elementStyles[element]);
    elementStyles[element] = typeof visible === 'boolean' ? { ...membersOf(style), visible } : style;
  }
  target.design = { ...design, elementStyles };
}

export function applyBillScenarioRules(template: BillTemplate, role: keyof typeof SCENARIOS): void {
  const rules: ScenarioRules = SCENARIOS[role];
  const elementStyles = stylesOf(template.design);
  // Merges into the element's present style, so hiding an element keeps its font, margins and
  // other values.
  const overlay = (element: string, values: Members): void => {
    elementStyles[element] = { ...membersOf(elementStyles[element]), ...values };
  };
  for (const element of [...PAYMENT_ELEMENTS, ...rules.hide]) overlay(element, { visible: false });
  for (const [element, values] of Object.entries(rules.styles)) overlay(element, values);
  template.design = { ...template.design, ...NO_PAYMENT_ROWS, ...rules.settings, elementStyles };
}

function switches(isOn: boolean, names: string[]): Members {
  return Object.fromEntries(names.map((name) => [name, isOn]));
}

/**
 * A shallow copy: entries may be replaced in it without touching the design it came from, but the
 * style objects inside are still shared and must not be changed in place.
 */
function stylesOf(design: TemplateDesign): Members {
  return { ...membersOf(design.elementStyles) };
}

function membersOf(value: unknown): Members {
  return isRecord(value) ? value : {};
}
