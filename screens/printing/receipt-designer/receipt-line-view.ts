import { Component, computed, input, output } from '@angular/core';
import { DEFAULT_LOGO_STYLE } from '#common/receipts/design-defaults';
import { isDrawnLine, linePitch, printerFont, RASTER_LINE_HEIGHT } from '#common/receipts/printer-font';
import type { PrintedText, ReceiptLine } from '#common/receipts/receipt-view';

const NO_BREAK_SPACE = '\u00a0';

/** The width of a character of the screen's fixed-pitch font, as a share of its size. */
const CHARACTER_WIDTH = 0.6;

/** One line of the receipt: the logo, a row of columns, a barcode or plain text. Each part selects its element. */
@Component({
  selector: 'app-receipt-line-view',
  templateUrl: './receipt-line-view.html',
  styleUrl: './receipt-line-view.css',
  host: {
    '[style.padding-top.px]': 'line().topMargin',
    '[style.padding-bottom.px]': 'spaceBelow()',
    '[attr.data-align]': 'line().align',
  },
})
export class ReceiptLineView {
  readonly line = input.required<ReceiptLine>();
  readonly selected = input.required<string>();
  readonly picked = output<string>();

  protected readonly modules = computed(() => Array.from(this.line().barcodeModules ?? ''));

  /** The printer feeds a line after every picture. */
  protected readonly spaceBelow = computed(() => {
    const line = this.line();
    const isPicture = isDrawnLine(line) || Boolean(line.imageSrc ?? line.barcodeData);
    return line.bottomMargin + (isPicture ? linePitch(line) : 0);
  });

  protected readonly logoStyle = computed(() => {
    const { imageWidth, imageHeight, imageScale, imageFit } = { ...DEFAULT_LOGO_STYLE, ...this.line() };
    return {
      width: `${imageWidth * imageScale}px`,
      height: `${imageHeight * imageScale}px`,
      'object-fit': { CONTAIN: 'contain', COVER: 'cover', STRETCH: 'fill' }[imageFit],
    };
  });

  /** A pixel here is a dot on paper. */
  protected textStyle({ align, size, bold, letterSpacing }: PrintedText) {
    const line = this.line();
    const isDrawn = isDrawnLine(line);
    return {
      'text-align': align,
      'font-family': isDrawn && line.role !== 'barcodeText' ? "Arial, 'Liberation Sans', sans-serif" : null,
      'font-size': `${isDrawn ? size : printerFont(size).cellWidth / CHARACTER_WIDTH}px`,
      'font-weight': bold ? 700 : 400,
      'line-height': isDrawn ? RASTER_LINE_HEIGHT : `${linePitch(line)}px`,
      'letter-spacing': `${letterSpacing}px`,
    };
  }

  /** An empty text still takes the height of a line. */
  protected shown(text: string): string {
    return text || NO_BREAK_SPACE;
  }
}
