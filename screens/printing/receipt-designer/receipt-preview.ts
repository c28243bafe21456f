import { Component, inject, input } from '@angular/core';
import type { ReceiptSettings } from '#common/receipts/printing-configuration';
import { Card } from '#screens/shared/ui/card';
import { ReceiptDesignerStore } from './receipt-designer-store';
import { ReceiptLineView } from './receipt-line-view';

/** The sample receipt on a strip of paper. The core lays the lines out; this only draws them. */
@Component({
  selector: 'app-receipt-preview',
  imports: [Card, ReceiptLineView],
  templateUrl: './receipt-preview.html',
  styleUrl: './receipt-preview.css',
})
export class ReceiptPreview {
  readonly settings = input.required<ReceiptSettings>();
  readonly scale = input.required<number>();
  readonly showPrintableWidth = input.required<boolean>();
  readonly showCharacterGuide = input.required<boolean>();
  readonly showMargins = input.required<boolean>();

  protected readonly store = inject(ReceiptDesignerStore);
}
