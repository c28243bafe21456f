import type { ReceiptSettings } from '#common/receipts/printing-configuration';
import type { ReceiptView } from '#common/receipts/receipt-view';
import { receiptBody } from './escpos/receipt-body.ts';
import { LogoPictures } from './raster/logo-pictures.ts';
import { ReceiptRasterTextRenderer, type RasterTextRenderer } from './raster/receipt-raster-text-renderer.ts';
import type { ReceiptDocument } from './receipt-document.ts';
import { buildLineView } from './view/line-view.ts';
import type { ReceiptTarget } from './view/receipt-texts.ts';

/** The two drawing stages of a receipt: document to line view, and line view to bytes. */
export class ReceiptDocumentRenderer {
  private readonly rasterText: RasterTextRenderer;
  private readonly logos = new LogoPictures();

  constructor(rasterText: RasterTextRenderer = new ReceiptRasterTextRenderer()) {
    this.rasterText = rasterText;
  }

  /** The two targets differ only in the currency sign. */
  view(document: ReceiptDocument, settings: ReceiptSettings, target: ReceiptTarget = 'PREVIEW'): ReceiptView {
    return buildLineView(document, settings, target, this.logos);
  }

  toEscPos(view: ReceiptView, encoding: string): Buffer {
    return receiptBody(view, { encoding, rasterText: this.rasterText, logos: this.logos });
  }
}
