import { inject, Injectable } from '@angular/core';
import { PurchaseClient } from '#screens/shared/clients/purchase-client';
import { Busy } from '#screens/shared/state/busy';
import { type LeaveChoice, LeaveQuestion } from '../../draft/leave-question';
import { PurchaseDraftStore } from '../../draft/purchase-draft-store';
import { assertStorable } from '../../draft/purchase-validation-service';
import { ReviewStore } from '../review-store';

/** Looks after the purchase that waits for this screen's lines, when the user goes elsewhere instead. */
@Injectable()
export class WaitingDraftStore {
  private readonly client = inject(PurchaseClient);
  private readonly drafts = inject(PurchaseDraftStore);
  private readonly feedback = inject(ReviewStore).feedback;

  readonly question = new LeaveQuestion();
  readonly saving = new Busy();

  async confirmLeave(address: string): Promise<boolean> {
    if (!this.drafts.isAiItemImportNavigation() || this.drafts.isEnteredAt(address)) {
      return true;
    }
    const leaves = !this.drafts.dirty() || (await this.question.ask());
    if (leaves) {
      this.drafts.createNew();
    }
    return leaves;
  }

  async chooseLeave(choice: LeaveChoice): Promise<void> {
    await this.saving.run(async () => this.question.answer(choice === 'SAVE' ? await this.save() : choice === 'CLEAR'));
  }

  private save(): Promise<boolean> {
    return this.feedback.attempt('Draft could not be saved.', async () => {
      assertStorable(this.drafts.draft());
      this.drafts.loadRecord(await this.client.save(this.drafts.toSaveInput()));
    });
  }
}
