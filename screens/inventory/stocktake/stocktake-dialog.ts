import { Component, computed, inject } from '@angular/core';
import { FigurePipe } from '#screens/shared/format/amount-pipes';
import { SearchSelect } from '#screens/shared/ui/search-select';
import { UI_KIT } from '#screens/shared/ui-kit';
import { FactList } from '#screens/shared/ui/fact-list';
import { StocktakeDifferences } from './stocktake-differences';
import { StocktakeScanning } from './stocktake-scanning';
import { StocktakeStore } from './stocktake-store';

@Component({
  selector: 'app-stocktake-dialog',
  imports: [UI_KIT, FigurePipe, FactList, SearchSelect, StocktakeDifferences, StocktakeScanning],
  templateUrl: './stocktake-dialog.html',
  styles: '.om-stats app-stat { padding-block: var(--om-space-2); }',
})
export class StocktakeDialog {
  protected readonly store = inject(StocktakeStore);
  protected readonly showsLists = computed(() => ['SCAN', 'REVIEW'].includes(this.store.step()));
}
