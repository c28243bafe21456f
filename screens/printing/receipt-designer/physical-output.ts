import type { ElementStyle, ReceiptElementId } from '#common/receipts/bill-design';
import { isRasterText, printerFont } from '#common/receipts/printer-font';
import type { ReceiptView } from '#common/receipts/receipt-view';

/** Tells how the printer will draw an element's text. */
export function physicalOutput(id: ReceiptElementId, { fontSize }: ElementStyle, preview: ReceiptView | null): string {
  // Raster text is described by its pixel size alone, so this case comes before the look at the
  // preview.
  if (isRasterText(id)) {
    const fallbackNote = 'If unavailable, the printer log reports the native fallback size.';
    return `Physical output: Enhanced raster at ${fontSize ?? ''}px. ${fallbackNote}`;
  }
  // Segments are searched before the line that holds them. Without a preview, or a matching text
  // with a resolved size, the font is derived from the style, with 11 standing in for a missing
  // size.
  const printed = preview?.lines
    .flatMap((line) => [...(line.segments ?? []), line])
    .find((text) => text.role === id && text.resolvedPrinterSize);
  return `Physical output: ${printed?.resolvedPrinterSize ?? printerFont(fontSize ?? 11).name}`;
}
