/*
 * Presents cash entry on the tender owned by the payment flow, so an amount typed here is what the
 * flow later checks and books. Its heading follows the step and the way of counting.
 */
import { Component, computed, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { NoteCounter } from '../controls/note-counter';
import { TypedText } from '../controls/typed-text';
import { PaymentFlow } from './payment-flow';

/** The cash of a cash or split payment, typed as one amount or counted by notes. */
@Component({
  selector: 'app-cash-collection',
  imports: [UI_KIT, NoteCounter, TypedText],
  templateUrl: './cash-collection.html',
  styles: `
    .om-summary-total dd {
      font-size: var(--om-text-3xl);
      line-height: 1.2;
    }
    .om-summary {
      outline-offset: var(--om-space-1);
    }
  `,
  host: { class: 'om-stack om-gap-3' },
})
export class CashCollection {
  protected readonly payment = inject(PaymentFlow);
  protected readonly tender = this.payment.tender;
  protected readonly isSplit = computed(() => this.tender.paymentStep() === 'SPLIT');
  /**
   * A split wins over the way of counting: its heading stays "Split Payment Details" even while
   * notes are being counted.
   */
  protected readonly heading = computed(() => {
    const cashHeading = this.tender.isEditingDenominations() ? 'Cash Denominations' : 'Cash Collection';
    return this.isSplit() ? 'Split Payment Details' : cashHeading;
  });
}
