import { Component, inject } from '@angular/core';
import { MasterPicker } from '#screens/shared/masters/master-picker';
import { UI_KIT } from '#screens/shared/ui-kit';
import { QuickProductStore } from './quick-product-store';
import { VariantNamesFields } from './variant-names-fields';

@Component({
  selector: 'app-quick-product-dialog',
  imports: [UI_KIT, MasterPicker, VariantNamesFields],
  templateUrl: './quick-product-dialog.html',
})
export class QuickProductDialog {
  protected readonly store = inject(QuickProductStore);
}
