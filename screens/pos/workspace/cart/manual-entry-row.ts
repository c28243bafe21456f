import { Component, inject } from '@angular/core';
import { MoneyPipe } from '#screens/shared/format/pipes';
import { KeepInView } from '../controls/keep-in-view';
import { TypedText } from '../controls/typed-text';
import { ManualEntry } from './manual-entry';

@Component({
  selector: 'tr[appManualEntryRow]',
  imports: [KeepInView, MoneyPipe, TypedText],
  templateUrl: './manual-entry-row.html',
  styles: ':host { background: var(--om-surface-subtle); } td { border: 0; }',
})
export class ManualEntryRow {
  protected readonly entry = inject(ManualEntry);
}
