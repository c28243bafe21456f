import { computed, inject, Injectable, signal } from '@angular/core';
import type { Purchase } from '#common/purchases/purchase';
import { PurchaseClient } from '#screens/shared/clients/purchase-client';
import { Busy } from '#screens/shared/state/busy';
import { draftOf } from '../draft/purchase-draft';
import { PurchaseValidationService } from '../draft/purchase-validation-service';
import { PurchaseErrorClassifier } from '../feedback/purchase-error-classifier';
import { type PurchaseFeedback, validationFeedback } from '../feedback/purchase-feedback';
import { requirePurchase } from '../saved-purchase';

const ACTION_LABELS = {
  load: 'Retry loading',
  confirm: 'Reload purchase status',
  details: 'Open saved purchase',
  edit: 'Back to purchase',
};

type FailedAction = keyof typeof ACTION_LABELS;

@Injectable()
export class PurchaseReviewStore {
  private readonly client = inject(PurchaseClient);
  private readonly classifier = inject(PurchaseErrorClassifier);
  private readonly validation = inject(PurchaseValidationService);
  private readonly failure = signal<{ action: FailedAction; feedback: PurchaseFeedback } | null>(null);
  /** A confirmation that failed here may still have gone through, so the status is read again before the next. */
  private readonly needsStatusReload = signal(false);

  readonly purchase = signal<Purchase | null>(null);
  readonly loading = new Busy();
  readonly saving = new Busy();
  readonly busy = computed(() => this.loading.active() || this.saving.active());
  readonly isDraft = computed(() => this.purchase()?.status === 'DRAFT');
  readonly canConfirm = computed(() => this.isDraft() && !this.busy() && !this.needsStatusReload());
  readonly feedback = computed(() => this.failure()?.feedback ?? null);
  readonly failedAction = computed(() => this.failure()?.action);
  readonly isMissing = computed(() => this.feedback()?.code === 'NOT_FOUND');
  readonly feedbackActionLabel = computed(() => {
    const action = this.failedAction();
    if (action === 'load' && this.isMissing()) {
      return 'Back to Purchases';
    }
    return action ? ACTION_LABELS[action] : '';
  });

  async loadPurchase(id: string | null): Promise<void> {
    if (this.busy()) {
      return;
    }
    this.failure.set(null);
    try {
      await this.loading.run(async () => this.purchase.set(await requirePurchase(this.client, id)));
      this.needsStatusReload.set(false);
    } catch (failure) {
      const title = 'Purchase review could not be loaded';
      const fallback = 'The saved purchase could not be loaded. Try loading it again or go back to Purchases.';
      this.failure.set({ action: 'load', feedback: this.classifier.classify(failure, { title, fallback }) });
    }
  }

  /** `afterwards` runs once the purchase is verified, while the buttons are still disabled. */
  async confirmPurchase(afterwards: () => Promise<void>): Promise<void> {
    const purchase = this.purchase();
    if (!purchase || !this.canConfirm()) {
      return;
    }
    // The draft may have been saved again since it passed the entry screen's check.
    const { valid, errors } = this.validation.validate(draftOf(purchase));
    if (!valid) {
      this.failure.set({ action: 'edit', feedback: validationFeedback(errors, 'Check purchase details') });
      return;
    }
    this.failure.set(null);
    await this.saving.run(async () => {
      try {
        this.purchase.set(await this.client.changeStatus(purchase.id, 'VERIFIED', purchase.version));
      } catch (failure) {
        this.reportRefusedConfirmation(purchase, failure);
        return;
      }
      await afterwards();
    });
  }

  reportUnopenedDetails(failure: unknown): void {
    const feedback = this.classifier.classify(failure, { title: 'Purchase saved, but details could not open' });
    const message =
      'The purchase is already saved with its current status. Open the saved purchase; do not confirm it again.';
    this.failure.set({ action: 'details', feedback: { ...feedback, code: 'NAVIGATION', message } });
  }

  reportUnopenedEntry(failure: unknown): void {
    const title = 'Purchase screen could not be opened';
    const fallback =
      'The screen could not change. Try Back to purchase again. The current purchase has not been cleared.';
    this.failure.set({ action: 'edit', feedback: this.classifier.classify(failure, { title, fallback }) });
  }

  private reportRefusedConfirmation(purchase: Purchase, failure: unknown): void {
    const feedback = this.classifier.classify(failure, {
      title: 'Purchase confirmation could not be completed',
      invoiceNumber: purchase.supplierInvoiceNumber,
      supplierName: purchase.supplierName,
    });
    const message = `${feedback.message} Reload the saved purchase status before confirming again.`;
    this.needsStatusReload.set(true);
    this.failure.set({ action: 'confirm', feedback: { ...feedback, message } });
  }
}
