import { NgTemplateOutlet } from '@angular/common';
import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { missedText } from '../bills/missed-scans';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { KeepInView } from '../controls/keep-in-view';
import { TypedText } from '../controls/typed-text';
import { Counter } from '../frame/counter';
import { LineColumns } from '../controls/line-columns';
import { LineEditing } from './line-editing';
import { ManualEntry } from './manual-entry';
import { ManualEntryRow } from './manual-entry-row';

@Component({
  selector: 'app-cart-grid',
  imports: [UI_KIT, KeepInView, LineColumns, ManualEntryRow, NgTemplateOutlet, TypedText],
  templateUrl: './cart-grid.html',
  styleUrls: ['../controls/line-table.css', './cart-grid.css'],
})
export class CartGrid {
  protected readonly store = inject(PosWorkspaceStore);
  protected readonly editing = inject(LineEditing);
  protected readonly manualEntry = inject(ManualEntry);
  protected readonly counter = inject(Counter);
  protected readonly missedText = missedText;
}
