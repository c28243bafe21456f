import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { ConfirmsLeave } from '#screens/shared/access/guards';
import { AmountPipe, FigurePipe } from '#screens/shared/format/amount-pipes';
import { injectOnwardNavigation } from '#screens/shared/state/onward-navigation';
import { askBeforeClosing } from '#screens/shared/state/unsaved-work';
import { UI_KIT } from '#screens/shared/ui-kit';
import { LeaveDialog } from '../controls/leave-dialog';
import { AI_MODE, type AiMode } from './ai-mode';
import { AI_PROVIDERS } from './ai-providers';
import { HandOverStore } from './hand-over/hand-over-store';
import { WaitingDraftStore } from './hand-over/waiting-draft-store';
import { FindProductDialog } from './mapping/find-product-dialog';
import { MappingStore } from './mapping/mapping-store';
import { QuickProductDialog } from './mapping/quick-product-dialog';
import { ReviewMappingDialog } from './mapping/review-mapping-dialog';
import { BillReadingStore } from './reading/bill-reading-store';
import { UploadView } from './reading/upload-view';
import { ReviewStore } from './review-store';
import { StructureTable } from './table/structure-table';

function modeOfRoute(): AiMode {
  return inject(ActivatedRoute).snapshot.data['aiMode'] === 'OPENING_STOCK' ? 'OPENING_STOCK' : 'PURCHASE';
}

@Component({
  selector: 'app-ai-purchase-page',
  imports: [
    UI_KIT,
    AmountPipe,
    FigurePipe,
    FindProductDialog,
    LeaveDialog,
    QuickProductDialog,
    ReviewMappingDialog,
    StructureTable,
    UploadView,
  ],
  providers: [AI_PROVIDERS, { provide: AI_MODE, useFactory: modeOfRoute }],
  templateUrl: './ai-purchase-page.html',
  styleUrl: './ai-purchase-page.css',
  host: { class: 'om-page om-page--fill' },
})
export class AiPurchasePage implements ConfirmsLeave {
  private readonly navigate = injectOnwardNavigation();

  protected readonly review = inject(ReviewStore);
  protected readonly reading = inject(BillReadingStore);
  protected readonly mapping = inject(MappingStore);
  protected readonly handOver = inject(HandOverStore);
  protected readonly waitingDraft = inject(WaitingDraftStore);

  constructor() {
    void this.reading.start();
    askBeforeClosing(() => this.handOver.losesLines() || this.waitingDraft.isUnsaved());
  }

  async confirmLeave(address: string): Promise<boolean> {
    const mayDropLines = await this.handOver.confirmLeave();
    return mayDropLines && (this.review.openingStockMode || this.waitingDraft.confirmLeave(address));
  }

  protected takeFiles(chooser: HTMLInputElement): void {
    this.reading.onBillSelected(Array.from(chooser.files ?? []));
    chooser.value = '';
  }

  protected addLine(table: StructureTable): void {
    this.review.addEmptyRow();
    table.scrollToEnd();
  }

  protected confirmPurchase(): Promise<void> {
    return this.handOver.confirmPurchase((successMessage) => this.returnToPurchase(successMessage));
  }

  protected async returnToPurchase(successMessage?: string): Promise<void> {
    const address = this.review.openingStockMode ? '/products' : '/purchases/new';
    await this.navigate([address], { state: { successMessage } });
  }
}
