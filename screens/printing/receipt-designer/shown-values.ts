// What the controls show: a design's own values, and for the rest what printing uses. Only edits enter the design, so
// whatever was not touched goes on following the printer's settings and the standard bill.
import {
  type BillDesign,
  type ElementStyle,
  elementStyleOf,
  type ReceiptElementId,
  type RowStyle,
} from '#common/receipts/bill-design';
import { DEFAULT_BARCODE_STYLE, DEFAULT_LOGO_STYLE } from '#common/receipts/design-defaults';
import { defaultFontSize, resolveRowStyle, resolveStyle, showsLogo } from '#common/receipts/element-style';
import type { PrintingConfiguration } from '#common/receipts/printing-configuration';
import { type DesignRowId, ROW_ELEMENTS } from './receipt-elements';

export function shownStyle(config: PrintingConfiguration, id: ReceiptElementId): ElementStyle {
  const design = config.receiptTemplate;
  const { visible, align, bold, letterSpacing, lineSpacing, topMargin, bottomMargin } = resolveStyle(design, id);
  return {
    visible,
    fontSize: defaultFontSize(design, id),
    fontWeight: bold ? 'BOLD' : 'NORMAL',
    alignment: align,
    letterSpacing,
    lineSpacing,
    topMargin,
    bottomMargin,
    ...(id === 'shopLogo' && { ...DEFAULT_LOGO_STYLE, visible: showsLogo(design, config.receiptSettings) }),
    ...(id === 'barcode' && DEFAULT_BARCODE_STYLE),
    ...elementStyleOf(design, id),
  };
}

export function shownRowStyle(design: BillDesign, row: DesignRowId): RowStyle {
  const elements = ROW_ELEMENTS[row].map((id) => resolveStyle(design, id));
  return { ...resolveRowStyle(undefined, elements), ...design.rowStyles?.[row] };
}
