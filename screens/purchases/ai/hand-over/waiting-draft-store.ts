import { DestroyRef, inject, Injectable } from '@angular/core';
import { Busy } from '#screens/shared/state/busy';
import { type LeaveChoice, LeaveQuestion } from '../../draft/leave-question';
import { PurchaseDraftStore } from '../../draft/purchase-draft-store';
import { assertStorable, missingQuantity } from '../../draft/purchase-validation-service';
import { ReviewStore } from '../review-store';

/** Looks after the purchase that waits for this screen's lines, when the user goes elsewhere instead. */
@Injectable()
export class WaitingDraftStore {
  private readonly drafts = inject(PurchaseDraftStore);
  private readonly feedback = inject(ReviewStore).feedback;
  private leadsBack = false;

  readonly question = new LeaveQuestion();
  readonly saving = new Busy();

  constructor() {
    // Not in the leave check: a window whose session has ended leaves without it.
    inject(DestroyRef).onDestroy(() => this.leadsBack || this.drafts.createNew());
  }

  confirmLeave(address: string): boolean | Promise<boolean> {
    this.leadsBack = this.drafts.isEnteredAt(address);
    return this.leadsBack || !this.isUnsaved() || this.question.ask();
  }

  isUnsaved(): boolean {
    return this.drafts.isAiItemImportNavigation() && this.drafts.dirty();
  }

  async chooseLeave(choice: LeaveChoice): Promise<void> {
    await this.saving.run(async () => this.question.answer(choice === 'SAVE' ? await this.save() : choice === 'CLEAR'));
  }

  private save(): Promise<boolean> {
    return this.feedback.attempt('Draft could not be saved.', async () => {
      const missing = missingQuantity(this.drafts.draft());
      if (missing) {
        throw new Error(missing);
      }
      assertStorable(this.drafts.draft());
      this.drafts.loadRecord(await this.drafts.save());
    });
  }
}
