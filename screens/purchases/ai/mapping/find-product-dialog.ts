import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { MappingStore } from './mapping-store';
import { QuickProductStore } from './quick-product-store';

@Component({
  selector: 'app-find-product-dialog',
  imports: [UI_KIT],
  templateUrl: './find-product-dialog.html',
  styles: '.om-item { display: grid; gap: 0; }',
})
export class FindProductDialog {
  protected readonly store = inject(MappingStore);
  protected readonly quickProduct = inject(QuickProductStore);
}
