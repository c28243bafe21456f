import { Component, computed, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PurchaseFeedbackPanel } from '../feedback/purchase-feedback-panel';
import { injectNavigate } from '../navigation';
import { PurchaseReviewStore } from './purchase-review-store';
import { ReviewedPurchase } from './reviewed-purchase';

@Component({
  selector: 'app-purchase-review-page',
  imports: [UI_KIT, PurchaseFeedbackPanel, ReviewedPurchase],
  providers: [PurchaseReviewStore],
  templateUrl: './purchase-review-page.html',
  host: { class: 'om-page' },
})
export class PurchaseReviewPage {
  private readonly route = inject(ActivatedRoute).snapshot;
  private readonly id = this.route.paramMap.get('id');
  private readonly navigate = injectNavigate();

  protected readonly leftOut = this.route.queryParamMap.getAll('leftOut').join(', ');
  protected readonly store = inject(PurchaseReviewStore);
  protected readonly heading = computed(
    () => this.store.purchase()?.purchaseNumber ?? (this.store.loading.active() ? 'Loading...' : 'Purchase review'),
  );

  constructor() {
    void this.store.loadPurchase(this.id);
  }

  protected confirmPurchase(): Promise<void> {
    return this.store.confirmPurchase(() => this.openSavedPurchase());
  }

  protected async openSavedPurchase(): Promise<void> {
    try {
      const cancelled = 'Navigation to saved purchase details was cancelled.';
      await this.navigate(`/purchases/${this.id}`, cancelled, { replaceUrl: true });
    } catch (failure) {
      this.store.reportUnopenedDetails(failure);
    }
  }

  protected async backToEdit(): Promise<void> {
    const address = this.store.isMissing() || !this.store.purchase() ? '/purchases' : `/purchases/${this.id}/edit`;
    try {
      await this.navigate(address, 'Navigation back to purchase was cancelled.');
    } catch (failure) {
      this.store.reportUnopenedEntry(failure);
    }
  }

  protected async handleFeedbackAction(): Promise<void> {
    const action = this.store.failedAction();
    if (this.store.busy()) {
      return;
    }
    if (action === 'details') {
      await this.openSavedPurchase();
    } else if (action === 'edit' || (action === 'load' && this.store.isMissing())) {
      await this.backToEdit();
    } else {
      await this.store.loadPurchase(this.id);
    }
  }
}
