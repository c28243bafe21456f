import { Component, computed, input, output } from '@angular/core';
import type { PrintedText, ReceiptLine } from '#common/receipts/receipt-view';

const NO_BREAK_SPACE = '\u00a0';

/** One line of the receipt: the logo, a row of columns, a barcode or plain text. Each part selects its element. */
@Component({
  selector: 'app-receipt-line-view',
  templateUrl: './receipt-line-view.html',
  styleUrl: './receipt-line-view.css',
  host: {
    '[style.padding-top.px]': 'line().topMargin',
    '[style.padding-bottom.px]': 'line().bottomMargin',
    '[style.line-height]': 'line().lineSpacing',
    '[attr.data-align]': 'line().align',
  },
})
export class ReceiptLineView {
  readonly line = input.required<ReceiptLine>();
  readonly selected = input.required<string>();
  readonly picked = output<string>();

  protected readonly modules = computed(() => Array.from(this.line().barcodeModules ?? ''));

  protected readonly logoStyle = computed(() => {
    const { imageWidth, imageHeight, imageScale, imageFit } = this.line();
    return {
      width: `${(imageWidth ?? 120) * (imageScale ?? 1)}px`,
      height: `${(imageHeight ?? 60) * (imageScale ?? 1)}px`,
      'object-fit': { CONTAIN: 'contain', COVER: 'cover', STRETCH: 'fill' }[imageFit ?? 'CONTAIN'],
    };
  });

  protected textStyle({ align, size, bold, letterSpacing }: PrintedText) {
    return {
      'text-align': align,
      'font-size': `${size}px`,
      'font-weight': bold ? 700 : 400,
      'letter-spacing': `${letterSpacing}px`,
    };
  }

  /** An empty text still takes the height of a line. */
  protected shown(text: string): string {
    return text || NO_BREAK_SPACE;
  }
}
