import { Component, inject } from '@angular/core';
import { AmountPipe } from '#screens/shared/format/amount-pipes';
import { NumberInput } from '#screens/shared/ui/number-input';
import { PurchaseDraftStore } from '../draft/purchase-draft-store';

@Component({
  selector: 'app-entry-summary',
  imports: [AmountPipe, NumberInput],
  templateUrl: './entry-summary.html',
  styles: 'input { width: 120px; }',
  host: { class: 'om-card om-padded', role: 'group', 'aria-label': 'Summary' },
})
export class EntrySummary {
  protected readonly drafts = inject(PurchaseDraftStore);
}
