import { afterRenderEffect, Component, ElementRef, input, output, viewChild } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import type { PurchaseFeedback } from './purchase-feedback';

@Component({
  selector: 'app-purchase-feedback',
  imports: [UI_KIT],
  templateUrl: './purchase-feedback-panel.html',
  styleUrl: './purchase-feedback-panel.css',
})
export class PurchaseFeedbackPanel {
  readonly feedback = input.required<PurchaseFeedback | null>();
  readonly actionLabel = input('');
  readonly action = output();

  private readonly block = viewChild<unknown, ElementRef<HTMLElement>>('block', { read: ElementRef });

  constructor() {
    afterRenderEffect(() => {
      if (this.feedback()?.kind === 'error') {
        const block = this.block()?.nativeElement;
        block?.scrollIntoView({ block: 'nearest' });
        block?.focus({ preventScroll: true });
      }
    });
  }
}
