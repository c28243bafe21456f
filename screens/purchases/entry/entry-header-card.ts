import { Component, computed, ElementRef, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { DatePicker } from '#screens/shared/ui/date-picker';
import { focusAndSelect } from '#screens/shared/ui/focus';
import { SearchSelect } from '#screens/shared/ui/search-select';
import { PurchaseDraftStore } from '../draft/purchase-draft-store';
import type { FeedbackField } from '../feedback/purchase-feedback';
import { PurchaseLists } from '../purchase-lists';
import { EntryFeedback } from './entry-feedback';
import { PurchaseEntryStore } from './purchase-entry-store';

@Component({
  selector: 'app-entry-header-card',
  imports: [UI_KIT, DatePicker, SearchSelect],
  templateUrl: './entry-header-card.html',
  styles: ':host { grid-template-columns: minmax(0, 1.7fr) repeat(4, minmax(0, 1fr)); }',
  host: { class: 'om-card om-padded om-grid om-gap-3' },
})
export class EntryHeaderCard {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly lists = inject(PurchaseLists);

  protected readonly store = inject(PurchaseEntryStore);
  protected readonly draft = inject(PurchaseDraftStore).draft;
  protected readonly markedField = inject(EntryFeedback).markedField;
  protected readonly supplierId = computed(() => this.draft().supplierId || null);
  private readonly supplierName = computed(() => this.draft().supplierName);

  /** The draft's own supplier may be inactive, or beyond the loaded ones. */
  protected readonly supplierOptions = computed(() => {
    const options = this.lists.suppliers().map(({ id, supplierName }) => ({ value: id, label: supplierName }));
    const chosen = this.supplierId();
    const isUnlisted = chosen && !options.some(({ value }) => value === chosen);
    return isUnlisted ? [{ value: chosen, label: this.supplierName() }, ...options] : options;
  });

  goTo(field: FeedbackField): void {
    const element = this.host.querySelector<HTMLElement>(`[data-field="${field}"]`);
    element?.scrollIntoView({ block: 'center' });
    focusAndSelect(element);
  }
}
