// The supplied designs live in each computer's store, so a mend of theirs is applied there. None of these overrides
// anything that a shop has set, and applying one twice changes nothing.
import { isRecord, listOrEmpty } from '#common/plain-values';
import { elementStyleOf, type BillDesign, type ReceiptElementId } from '#common/receipts/bill-design';
import type { TemplateDesign } from '#common/templates/template';

/** In dots, beside body text of 24. */
const HEADLINE_SIZES = { shopNameFontSize: 32, grandTotalFontSize: 32 };
const SMALL_PRINT_SIZE = 22;
const SMALL_PRINT: ReceiptElementId[] = ['policyTitle', 'policyValidUntil', 'barcodeText'];

/** The sizes with which the cashier's slip first came. */
const FIRST_SLIP_SIZES = Object.entries({ shopName: 16, grandTotalLabel: 13, grandTotalAmount: 20 });

/** Drawn text is sized in dots, so its default sizes are smaller than the printer's own letters. */
export function withLegibleSizes(design: BillDesign): BillDesign {
  const styles = { ...design.elementStyles };
  if (FIRST_SLIP_SIZES.every(([id, size]) => styles[id]?.fontSize === size)) {
    for (const [id] of FIRST_SLIP_SIZES) styles[id] = { ...styles[id], fontSize: HEADLINE_SIZES.shopNameFontSize };
  }
  for (const id of SMALL_PRINT) styles[id] = { fontSize: SMALL_PRINT_SIZE, ...elementStyleOf(design, id) };
  styles['barcode'] = { barcodeTextFontSize: SMALL_PRINT_SIZE, ...styles['barcode'] };
  return { ...HEADLINE_SIZES, ...design, elementStyles: styles };
}

/**
 * Where the supplied labels first had these fields, and the boxes that they need: one that keeps a text from the next,
 * and one that has room for bars of two dots, on the narrower label at 300 dpi only.
 */
const LABEL_BOXES = [
  { key: 'color', first: { x: 8, y: 43 }, box: { width: 180 } },
  { key: 'size', first: { x: 120, y: 43 }, box: { x: 196, width: 78 } },
  { key: 'barcodeText', first: { x: 8, y: 110 }, box: { width: 150 } },
  { key: 'barcode', first: { x: 8, y: 62, width: 190 }, box: { x: 20, width: 230 } },
  { key: 'barcode', first: { x: 326, y: 7, width: 142 }, box: { x: 321, width: 152 } },
];

export function withRoomForFields(design: TemplateDesign): TemplateDesign {
  if (!Array.isArray(design['fields'])) return design;
  const fields = listOrEmpty(design['fields']).map((field) => {
    if (!isRecord(field)) return field;
    const { key, x, y, width } = field;
    const mend = LABEL_BOXES.find(
      ({ key: mended, first }) => mended === key && first.x === x && first.y === y && first.width === width,
    );
    return { ...field, ...mend?.box };
  });
  return { ...design, fields };
}
