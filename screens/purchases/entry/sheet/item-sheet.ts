import { Component, computed, inject, output, signal } from '@angular/core';
import { AmountPipe } from '#screens/shared/format/amount-pipes';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PurchaseDraftStore } from '../../draft/purchase-draft-store';
import { ProductSearch } from './product-search';
import { productRows } from './sheet-figures';
import { SheetLine } from './sheet-line';

@Component({
  selector: 'app-item-sheet',
  imports: [UI_KIT, AmountPipe, ProductSearch, SheetLine],
  templateUrl: './item-sheet.html',
  styleUrl: './item-sheet.css',
})
export class ItemSheet {
  readonly aiPurchase = output();

  protected readonly drafts = inject(PurchaseDraftStore);
  protected readonly view = signal<'SERIAL' | 'PRODUCT'>('SERIAL');
  protected readonly productRows = computed(() => productRows(this.drafts.lines()));
}
