import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { TypedText } from '../controls/typed-text';
import { InventoryCheck } from './inventory-check';

@Component({
  selector: 'app-inventory-check-dialog',
  imports: [UI_KIT, TypedText],
  templateUrl: './inventory-check-dialog.html',
})
export class InventoryCheckDialog {
  protected readonly check = inject(InventoryCheck);
}
