import { Component, inject } from '@angular/core';
import { MasterPicker } from '#screens/shared/masters/master-picker';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PurchaseLists } from '../../purchase-lists';
import { ReviewStore } from '../review-store';
import { MAPPING_COMBINATION_LIMIT } from '../rows/name-combinations';
import { MappingStore } from './mapping-store';
import { VariantNamesFields } from './variant-names-fields';

@Component({
  selector: 'app-review-mapping-dialog',
  imports: [UI_KIT, MasterPicker, VariantNamesFields],
  templateUrl: './review-mapping-dialog.html',
})
export class ReviewMappingDialog {
  protected readonly store = inject(MappingStore);
  protected readonly lists = inject(PurchaseLists);
  protected readonly wording = inject(ReviewStore).wording;
  protected readonly limit = MAPPING_COMBINATION_LIMIT;
}
