import { Component, computed, input } from '@angular/core';
import { resolveFinalLabelFieldRect } from '#common/labels/field-box';
import type { LabelField } from '#common/labels/layout';
import type { Size } from './label-geometry';
import { priceIndent, SAMPLE_BARCODE, sampleFont, sampleQr, sampleText } from './sample-content';

/** The printer's font is condensed: at equal width and height its letters are this much of the screen font's width. */
const PRINTER_FONT_WIDTH = 0.85;
const SMALLEST_TEXT_SHARE = 0.05;

/** One field on a previewed label. Lengths are given to the styles in dots; the label says how long a dot is. */
@Component({
  selector: 'app-label-field-view',
  templateUrl: './label-field-view.html',
  styleUrl: './label-field-view.css',
  host: {
    '[style.--x]': 'box().x',
    '[style.--y]': 'box().y',
    '[style.--width]': 'box().width',
    '[style.--height]': 'box().height',
    '[class.reverse]': 'isText() && field().reversePrint',
    '[attr.data-key]': 'field().key',
    '[attr.data-rotation]': 'isText() ? field().rotation : null',
    '[attr.data-vertical]': 'field().verticalAlignment',
  },
})
export class LabelFieldView {
  readonly field = input.required<LabelField>();
  /** The label's size in dots. */
  readonly dots = input.required<Size>();
  readonly shopName = input.required<string>();

  protected readonly barcode = SAMPLE_BARCODE;
  protected readonly isText = computed(() => this.field().key !== 'barcode');
  protected readonly qr = computed(() => sampleQr(this.field(), this.box()));
  protected readonly barWidth = computed(() => Math.max(1, this.field().moduleWidth ?? 1));

  protected readonly box = computed(() =>
    resolveFinalLabelFieldRect(this.field(), this.dots().width, this.dots().height),
  );

  protected readonly text = computed(() => {
    const field = this.field();
    const { fontWidth, fontHeight } = sampleFont(field, this.box());
    const height = Math.max(fontHeight, this.dots().height * SMALLEST_TEXT_SHARE);
    const isPrice = field.key === 'sellingPrice';
    return {
      content: sampleText(field, this.shopName()),
      height,
      linePitch: Math.max(1, height + (field.lineSpacing ?? 0)),
      stretch: (PRINTER_FONT_WIDTH * fontWidth) / fontHeight,
      isHeavy: field.boldSimulation && !isPrice,
      isPrice,
      alignment: isPrice ? 'LEFT' : field.alignment,
      indent: isPrice ? priceIndent(field, this.box()) : 0,
    };
  });
}
