import { Component, computed, inject, viewChild } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import type { ConfirmsLeave } from '#screens/shared/access/guards';
import { UI_KIT } from '#screens/shared/ui-kit';
import { listenToWindowKeys } from '#screens/shared/ui/window-keys';
import { PurchaseDraftStore } from '../draft/purchase-draft-store';
import type { FeedbackField } from '../feedback/purchase-feedback';
import { PurchaseFeedbackPanel } from '../feedback/purchase-feedback-panel';
import { injectNavigate } from '../navigation';
import { ChargesCard } from './charges/charges-card';
import { EntryFeedback } from './entry-feedback';
import { EntryHeaderCard } from './entry-header-card';
import { ENTRY_PROVIDERS } from './entry-providers';
import { EntrySummary } from './entry-summary';
import { LeaveDialog } from './leave-dialog';
import { PurchaseEntryStore } from './purchase-entry-store';
import { ItemSheet } from './sheet/item-sheet';
import { VariantEditorDialog } from './variant-editor/variant-editor-dialog';
import { VariantEditorStore } from './variant-editor/variant-editor-store';

/** Tells the screen that takes over after the first save to say so again. */
const JUST_SAVED = 'JUST_SAVED';

const GO_TO_LABELS: Record<FeedbackField, string> = {
  supplierId: 'Go to supplier',
  supplierInvoiceNumber: 'Go to invoice number',
  purchaseDate: 'Go to purchase date',
};

@Component({
  selector: 'app-purchase-entry-page',
  imports: [
    UI_KIT,
    ChargesCard,
    EntryHeaderCard,
    EntrySummary,
    ItemSheet,
    LeaveDialog,
    PurchaseFeedbackPanel,
    VariantEditorDialog,
  ],
  providers: ENTRY_PROVIDERS,
  templateUrl: './purchase-entry-page.html',
  styles: 'fieldset { margin: 0; padding: 0; border: 0; } app-loading-state { padding: 0; }',
  host: { class: 'om-page' },
})
export class PurchaseEntryPage implements ConfirmsLeave {
  private readonly router = inject(Router);
  private readonly navigate = injectNavigate();
  private readonly id = inject(ActivatedRoute).snapshot.paramMap.get('id');
  private readonly headerCard = viewChild.required(EntryHeaderCard);

  protected readonly store = inject(PurchaseEntryStore);
  protected readonly drafts = inject(PurchaseDraftStore);
  protected readonly feedback = inject(EntryFeedback);
  protected readonly variantEditor = inject(VariantEditorStore);
  protected readonly feedbackActionLabel = computed(() => {
    const field = this.feedback.markedField();
    if (this.store.loadFailed()) {
      return 'Retry loading';
    }
    return field ? GO_TO_LABELS[field] : '';
  });

  constructor() {
    listenToWindowKeys((event) => this.handleShortcut(event));
    void this.store.loadPurchaseData(this.id);
    if (this.router.currentNavigation()?.extras.info === JUST_SAVED) {
      this.feedback.showSaved();
    }
  }

  confirmLeave(): boolean | Promise<boolean> {
    return this.store.confirmLeave();
  }

  protected async saveDraft(): Promise<void> {
    await this.store.saveDraft(this.id ? undefined : () => this.moveToEditRoute());
  }

  protected review(): Promise<void> {
    return this.store.review(() => this.openReview());
  }

  protected async openAiPurchase(): Promise<void> {
    this.drafts.beginAiItemImport();
    try {
      await this.navigate('/purchases/ai', 'AI purchase navigation was cancelled.');
    } catch (failure) {
      this.drafts.consumeAiItemImportNavigation();
      this.feedback.showError(failure, 'AI Purchase could not be opened');
    }
  }

  protected async cancel(): Promise<void> {
    try {
      await this.router.navigateByUrl('/purchases');
    } catch (failure) {
      this.feedback.showError(failure, 'Purchases could not be opened');
    }
  }

  protected handleFeedbackAction(): void {
    const field = this.feedback.markedField();
    if (this.store.loadFailed()) {
      void this.store.loadPurchaseData(this.id);
    } else if (field) {
      this.headerCard().goTo(field);
    }
  }

  private handleShortcut(event: KeyboardEvent): void {
    if ((event.ctrlKey || event.metaKey) && event.key.toLowerCase() === 's') {
      event.preventDefault();
      void (this.store.askingToLeave() ? this.store.chooseLeave('SAVE') : this.saveDraft());
    }
  }

  private async moveToEditRoute(): Promise<void> {
    try {
      const address = `/purchases/${this.drafts.draft().id}/edit`;
      const options = { replaceUrl: true, info: JUST_SAVED };
      await this.navigate(address, 'Navigation to the saved draft was cancelled.', options);
    } catch (failure) {
      this.feedback.showNavigationError(
        failure,
        'Draft saved, but the screen could not change',
        'Your draft is already saved. Continue editing here or open it from Purchases; you do not need to create it again.',
      );
    }
  }

  private async openReview(): Promise<void> {
    try {
      const address = `/purchases/${this.drafts.draft().id}/review`;
      await this.navigate(address, 'Navigation to purchase review was cancelled.');
    } catch (failure) {
      this.feedback.showNavigationError(
        failure,
        'Draft saved, but review could not open',
        'Your draft is already saved. Try Review Purchase again or open the saved draft from Purchases.',
      );
    }
  }
}
