import { Component, inject, input } from '@angular/core';
import type { StocktakeItem, StocktakeResolution } from '#common/inventory/stocktake';
import type { Option } from '#screens/shared/ui/option';
import { UI_KIT } from '#screens/shared/ui-kit';
import { ItemOrigin } from '../item-origin';
import { StocktakeStore } from './stocktake-store';

const FOR_MISSING_ITEM: Option<StocktakeResolution>[] = [
  { value: 'KEEP_AVAILABLE', label: 'Keep Available' },
  { value: 'LOST', label: 'Mark Lost' },
  { value: 'THEFT', label: 'Mark Theft' },
  { value: 'OTHER', label: 'Other' },
];
const RESTORE: Option<StocktakeResolution> = { value: 'RESTORE_AVAILABLE', label: 'Restore to Available' };

/** The missing or the unexpected items of a count, each with the choice of what becomes of it. */
@Component({
  selector: 'app-stocktake-differences',
  imports: [UI_KIT, ItemOrigin],
  templateUrl: './stocktake-differences.html',
  styles: ':host { min-height: 0; outline: none; }',
  host: { class: 'om-stack om-gap-2' },
})
export class StocktakeDifferences {
  readonly heading = input.required<string>();
  readonly emptyText = input.required<string>();
  readonly items = input.required<readonly StocktakeItem[]>();

  protected readonly store = inject(StocktakeStore);

  protected resolutionsFor({ expected, originalStatus }: StocktakeItem): Option<StocktakeResolution>[] {
    if (expected) {
      return FOR_MISSING_ITEM;
    }
    const keep: Option<StocktakeResolution> = { value: 'KEEP_STATUS', label: `Keep ${originalStatus}` };
    return originalStatus === 'SOLD' ? [keep] : [keep, RESTORE];
  }
}
