import { computed, inject, Injectable, signal } from '@angular/core';
import { PurchaseDraftStore } from '../draft/purchase-draft-store';
import { PurchaseErrorClassifier } from '../feedback/purchase-error-classifier';
import type { PurchaseFeedback } from '../feedback/purchase-feedback';

/** The one feedback that the entry screen shows, whichever of its parts reports it. */
@Injectable()
export class EntryFeedback {
  private readonly drafts = inject(PurchaseDraftStore);
  private readonly classifier = inject(PurchaseErrorClassifier);

  readonly shown = signal<PurchaseFeedback | null>(null);
  readonly markedField = computed(() => this.shown()?.field);

  showError(failure: unknown, title: string, fallback?: string): void {
    const { supplierInvoiceNumber: invoiceNumber, supplierName } = this.drafts.draft();
    this.shown.set(this.classifier.classify(failure, { title, fallback, invoiceNumber, supplierName }));
  }

  /** The draft is saved, but the next screen did not open. */
  showNavigationError(failure: unknown, title: string, message: string): void {
    this.shown.set({ ...this.classifier.classify(failure, { title }), code: 'NAVIGATION', message });
  }

  /** A draft keeps nothing without a quantity, and whoever typed one must hear of it. */
  showSaved(leftOut: string[]): void {
    const notice = leftOut.length > 0 ? ` Left out without a quantity: ${leftOut.join(', ')}.` : '';
    const message = `${this.drafts.draft().purchaseNumber} has been saved. You can continue to review.${notice}`;
    this.shown.set({ kind: 'success', title: 'Draft saved', message });
  }

  clear(): void {
    this.shown.set(null);
  }

  clearIf(isSettled: (feedback: PurchaseFeedback) => boolean): void {
    this.shown.update((feedback) => (feedback && isSettled(feedback) ? null : feedback));
  }
}
