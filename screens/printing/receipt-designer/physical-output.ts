import type { ElementStyle, ReceiptElementId } from '#common/receipts/bill-design';
import type { ReceiptView } from '#common/receipts/receipt-view';

const RASTER_ELEMENTS: readonly ReceiptElementId[] = [
  'shopName',
  'grandTotalLabel',
  'grandTotalAmount',
  'policyTitle',
  'policyValidUntil',
  'barcodeText',
];

/** The printer's own fonts, each with the largest pixel size that it stands for. */
const PRINTER_FONTS = [
  { upTo: 10, name: 'Font B · 1×1' },
  { upTo: 15, name: 'Font A · 1×1' },
  { upTo: 24, name: 'Font A · 2×2' },
];

/** Tells how the printer will draw an element's text. */
export function physicalOutput(id: ReceiptElementId, { fontSize }: ElementStyle, preview: ReceiptView | null): string {
  if (RASTER_ELEMENTS.includes(id)) {
    const fallbackNote = 'If unavailable, the printer log reports the native fallback size.';
    return `Physical output: Enhanced raster at ${fontSize ?? ''}px. ${fallbackNote}`;
  }
  const printed = preview?.lines
    .flatMap((line) => [...(line.segments ?? []), line])
    .find((text) => text.role === id && text.resolvedPrinterSize);
  const expected = PRINTER_FONTS.find(({ upTo }) => (fontSize ?? 11) <= upTo)?.name ?? 'Font A · 3×3';
  return `Physical output: ${printed?.resolvedPrinterSize ?? expected}`;
}
