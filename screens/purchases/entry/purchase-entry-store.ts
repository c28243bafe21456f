import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import type { Purchase } from '#common/purchases/purchase';
import { PurchaseClient } from '#screens/shared/clients/purchase-client';
import { Busy } from '#screens/shared/state/busy';
import { Timer } from '#screens/shared/state/timer';
import { type LeaveChoice, LeaveQuestion } from '../draft/leave-question';
import type { PurchaseDraft } from '../draft/purchase-draft';
import { PurchaseDraftStore } from '../draft/purchase-draft-store';
import {
  assertStorable,
  missingQuantity,
  missingVariants,
  namesWithoutQuantity,
  PurchaseValidationService,
} from '../draft/purchase-validation-service';
import { validationFeedback } from '../feedback/purchase-feedback';
import { PurchaseLists, SEARCH_DELAY_MS } from '../purchase-lists';
import { requirePurchase } from '../saved-purchase';
import { ChargesStore } from './charges/charges-store';
import { EntryFeedback } from './entry-feedback';
import { ProductSearchStore } from './sheet/product-search-store';
import { VariantEditorStore } from './variant-editor/variant-editor-store';

/** Hears which lines the draft does not keep. */
type AfterSaving = (leftOut: string[]) => Promise<void>;

/** Opening, saving and leaving the purchase being entered. */
@Injectable()
export class PurchaseEntryStore {
  private readonly client = inject(PurchaseClient);
  private readonly drafts = inject(PurchaseDraftStore);
  private readonly validation = inject(PurchaseValidationService);
  private readonly lists = inject(PurchaseLists);
  private readonly feedback = inject(EntryFeedback);
  private readonly charges = inject(ChargesStore);
  private readonly variantEditor = inject(VariantEditorStore);
  private readonly search = inject(ProductSearchStore);
  private readonly visit = inject(DestroyRef);
  private readonly supplierTimer = new Timer();
  private readonly leaveQuestion = new LeaveQuestion();
  private draftStarted = false;

  readonly loading = new Busy();
  readonly saving = new Busy();
  readonly reviewing = new Busy();
  readonly loadFailed = signal(false);
  readonly writing = computed(() => this.saving.active() || this.reviewing.active());
  readonly locked = computed(() => this.loading.active() || this.writing() || this.loadFailed());
  readonly askingToLeave = this.leaveQuestion.isOpen;

  async loadPurchaseData(id: string | null): Promise<void> {
    await this.loading.run(async () => {
      this.loadFailed.set(false);
      this.feedback.clear();
      try {
        await this.startDraft(id);
        await this.lists.load(['CATEGORY', 'BRAND', 'COLOR', 'SIZE', 'EXPENSE_TYPE']);
        await this.lists.addProductsWithIds(this.drafts.lines().map((line) => line.productId));
        this.charges.initializeCharges();
      } catch (failure) {
        this.loadFailed.set(true);
        this.feedback.showError(failure, 'Purchase data could not be loaded');
      }
    });
  }

  /** A change of a header field also takes away the feedback that marks it. */
  patchHeader(fields: Partial<PurchaseDraft>): void {
    this.drafts.patch(fields);
    this.feedback.clearIf(({ field }) => field !== undefined && field in fields);
  }

  chooseSupplier(supplierId: string | null): void {
    const supplier = this.lists.suppliers().find(({ id }) => id === supplierId);
    this.patchHeader({ supplierId, supplierName: supplier?.supplierName ?? '' });
    this.feedback.clearIf(({ code }) => code === 'DUPLICATE_INVOICE');
  }

  searchSuppliers(text: string): void {
    this.supplierTimer.cancel();
    if (!text.trim()) {
      return;
    }
    this.supplierTimer.after(SEARCH_DELAY_MS, async () => {
      try {
        await this.lists.addSuppliersFoundBy(text);
      } catch (failure) {
        this.feedback.showError(failure, 'Supplier search failed');
      }
    });
  }

  /** `afterwards` runs after a successful save, while the form is still locked. */
  async saveDraft(afterwards?: AfterSaving): Promise<boolean> {
    return !this.locked() && this.persistDraft('Draft could not be saved', afterwards);
  }

  async review(openReview: AfterSaving): Promise<void> {
    if (this.locked()) {
      return;
    }
    const { errors } = this.validation.validate(this.drafts.draft());
    const typed = this.search.query();
    if (typed) {
      errors.push(`"${typed}" is typed, but not added. Choose its product, or empty the field.`);
    }
    if (errors.length === 0) {
      await this.reviewing.run(() => this.persistDraft('Unable to open purchase review', openReview));
    } else {
      this.feedback.shown.set(validationFeedback(errors, 'Check purchase details before review'));
    }
  }

  confirmLeave(): boolean | Promise<boolean> {
    if (this.writing() && this.drafts.dirty()) {
      return false;
    }
    if (this.drafts.isAiItemImportNavigation() || !this.drafts.dirty()) {
      return true;
    }
    return this.leaveQuestion.ask();
  }

  async chooseLeave(choice: LeaveChoice): Promise<void> {
    if (choice === 'SAVE' ? this.locked() : this.saving.active()) {
      return;
    }
    if (choice === 'CLEAR') {
      this.drafts.createNew();
    }
    this.leaveQuestion.answer(choice === 'SAVE' ? await this.saveToLeave() : choice === 'CLEAR');
  }

  private async saveToLeave(): Promise<boolean> {
    const missing = missingQuantity(this.drafts.draft());
    if (missing) {
      this.feedback.showError(missing, 'Check quantities');
    }
    return !missing && this.saveDraft();
  }

  private async startDraft(id: string | null): Promise<void> {
    if (this.draftStarted) {
      return;
    }
    const isHandedOver = this.drafts.consumeAiItemImportNavigation();
    const keepsDraft = id ? this.drafts.draft().id === id : isHandedOver;
    if (!keepsDraft) {
      this.drafts.createNew();
    }
    if (id && !(keepsDraft && isHandedOver)) {
      this.takeAnswer(await requirePurchase(this.client, id));
    }
    this.draftStarted = true;
  }

  /** The draft outlives this screen: once the user has left, it may already be another purchase. */
  private takeAnswer(purchase: Purchase): void {
    if (!this.visit.destroyed) {
      this.drafts.loadRecord(purchase);
    }
  }

  private async persistDraft(failureTitle: string, afterwards?: AfterSaving): Promise<boolean> {
    this.feedback.clear();
    if (!this.checkVariants()) {
      return false;
    }
    const leftOut = [...namesWithoutQuantity(this.drafts.lines()), this.search.query()].filter(Boolean);
    const saved = await this.saving.run(async () => {
      try {
        assertStorable(this.drafts.draft());
        this.takeAnswer(await this.drafts.save());
      } catch (failure) {
        this.charges.initializeCharges();
        this.feedback.showError(failure, failureTitle);
        return false;
      }
      if (!this.visit.destroyed) {
        this.charges.initializeCharges();
        this.feedback.showSaved(leftOut);
        await afterwards?.(leftOut);
      }
      return true;
    });
    return saved === true;
  }

  private checkVariants(): boolean {
    if (this.variantEditor.editor() || this.variantEditor.refreshingVariants()) {
      const advice = 'Apply or cancel the open variant editor before saving or reviewing the purchase.';
      this.feedback.showError('Finish the variant editor before saving.', 'Finish editing variants', advice);
      return false;
    }
    const missing = missingVariants(this.drafts.lines());
    if (missing) {
      this.feedback.showError(missing, 'Check product variants');
    }
    return !missing;
  }
}
