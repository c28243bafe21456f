import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { TypedText } from '../controls/typed-text';
import { ScannedItems } from './scanned-items';

/** What the till asks about a scanned item before it joins the bill. */
@Component({
  selector: 'app-scanned-item-dialogs',
  imports: [UI_KIT, TypedText],
  templateUrl: './scanned-item-dialogs.html',
  styles: '.warning { --om-button-fill: var(--om-warning-solid); }',
})
export class ScannedItemDialogs {
  protected readonly items = inject(ScannedItems);
}
