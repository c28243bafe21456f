import { Location } from '@angular/common';
import { afterRenderEffect, Component, computed, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import type { ConfirmsLeave } from '#screens/shared/access/guards';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import { askBeforeClosing } from '#screens/shared/state/unsaved-work';
import { onSaveKey } from '#screens/shared/ui/save-key';
import { UI_KIT } from '#screens/shared/ui-kit';
import { LeaveDialog } from '../controls/leave-dialog';
import { PurchaseDraftStore } from '../draft/purchase-draft-store';
import type { FeedbackField, PurchaseFeedback } from '../feedback/purchase-feedback';
import { PurchaseFeedbackPanel } from '../feedback/purchase-feedback-panel';
import { injectNavigate } from '../navigation';
import { ChargesCard } from './charges/charges-card';
import { EntryFeedback } from './entry-feedback';
import { EntryHeaderCard } from './entry-header-card';
import { ENTRY_PROVIDERS } from './entry-providers';
import { EntrySummary } from './entry-summary';
import { focusAgain, type FocusPlace, focusPlaceIn } from './focus-place';
import { PurchaseEntryStore } from './purchase-entry-store';
import { ItemSheet } from './sheet/item-sheet';
import { VariantEditorDialog } from './variant-editor/variant-editor-dialog';
import { VariantEditorStore } from './variant-editor/variant-editor-store';

/** Tells the screen that takes over after the first save to say so again, and where the user was typing. */
class JustSaved {
  readonly feedback: PurchaseFeedback | null;
  readonly focusPlace: FocusPlace | undefined;

  constructor(feedback: PurchaseFeedback | null, focusPlace: FocusPlace | undefined) {
    this.feedback = feedback;
    this.focusPlace = focusPlace;
  }
}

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
  private readonly location = inject(Location);
  private readonly id = inject(ActivatedRoute).snapshot.paramMap.get('id');
  private readonly headerCard = viewChild.required(EntryHeaderCard);
  private readonly form = viewChild.required<ElementRef<HTMLFieldSetElement>>('form');
  /** The form loses the focus while a save disables it. */
  private readonly lostFocus = signal<FocusPlace | undefined>(undefined);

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
    onSaveKey(() => this.store.askingToLeave() || void this.saveDraft());
    afterRenderEffect(() => this.giveFocusBack());
    askBeforeClosing(this.drafts.dirty);
    void this.store.loadPurchaseData(this.id);
    readOnceConnected(this.store.loadFailed, () => this.store.loadPurchaseData(this.id));
    const arrival = this.router.currentNavigation()?.extras.info;
    if (arrival instanceof JustSaved) {
      this.feedback.shown.set(arrival.feedback);
      this.lostFocus.set(arrival.focusPlace);
    }
  }

  confirmLeave(): boolean | Promise<boolean> {
    return this.store.confirmLeave();
  }

  protected async saveDraft(): Promise<void> {
    const focusPlace = focusPlaceIn(this.form().nativeElement);
    const isAtItsRoute = this.drafts.draft().id === this.id;
    if (await this.store.saveDraft(isAtItsRoute ? undefined : () => this.moveToEditRoute(focusPlace))) {
      this.lostFocus.set(focusPlace);
    }
  }

  protected review(): Promise<void> {
    return this.store.review((leftOut) => this.openReview(leftOut));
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
      await this.router.navigate(['/purchases'], { queryParams: { row: this.id } });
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

  private giveFocusBack(): void {
    const place = this.lostFocus();
    if (place && !this.store.locked()) {
      this.lostFocus.set(undefined);
      focusAgain(this.form().nativeElement, place);
    }
  }

  private async moveToEditRoute(focusPlace: FocusPlace | undefined): Promise<void> {
    try {
      const address = `/purchases/${this.drafts.draft().id}/edit`;
      const options = { replaceUrl: true, info: new JustSaved(this.feedback.shown(), focusPlace) };
      await this.navigate(address, 'Navigation to the saved draft was cancelled.', options);
    } catch (failure) {
      this.feedback.showNavigationError(
        failure,
        'Draft saved, but the screen could not change',
        'Your draft is already saved. Continue editing here or open it from Purchases; you do not need to create it again.',
      );
    }
  }

  private async openReview(leftOut: string[]): Promise<void> {
    const { id } = this.drafts.draft();
    try {
      // The way back from there leads to this draft, not to an empty purchase.
      this.location.replaceState(`/purchases/${id}/edit`, '', this.location.getState());
      const cancelled = 'Navigation to purchase review was cancelled.';
      await this.navigate(`/purchases/${id}/review`, cancelled, { queryParams: { leftOut } });
    } catch (failure) {
      this.feedback.showNavigationError(
        failure,
        'Draft saved, but review could not open',
        'Your draft is already saved. Try Review Purchase again or open the saved draft from Purchases.',
      );
    }
  }
}
