/*
 * Connects the deletion template to the shared inventory state and to the store that checks and
 * sends the deletion. Unlike its sibling dialogs it takes no batch input.
 */
import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { FactList } from '#screens/shared/ui/fact-list';
import { InventoryStore } from '../inventory-store';
import { DeleteItemStore } from './delete-item-store';

@Component({
  selector: 'app-delete-item-dialog',
  imports: [UI_KIT, FactList],
  templateUrl: './delete-item-dialog.html',
})
export class DeleteItemDialog {
  protected readonly inventory = inject(InventoryStore);
  protected readonly store = inject(DeleteItemStore);
}
