import { Component, input, output } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';

/** Edit, activation and deletion of one listed master or supplier. A click on them never counts for the row. */
@Component({
  selector: 'app-record-actions',
  imports: [UI_KIT],
  template: `
    <button appIconButton="pencil" size="sm" label="Edit {{ name() }}" (click)="edit.emit()"></button>
    <button
      size="sm"
      label="{{ active() ? 'Deactivate' : 'Activate' }} {{ name() }}"
      [appIconButton]="active() ? 'eye-slash' : 'eye'"
      (click)="toggleActive.emit()"
    ></button>
    <button appIconButton="trash" size="sm" tone="danger" label="Delete {{ name() }}" (click)="delete.emit()"></button>
  `,
  styles: ':host { display: inline-flex; gap: 2px; }',
  host: { '(click)': '$event.stopPropagation()', '(keydown.enter)': '$event.stopPropagation()' },
})
export class RecordActions {
  readonly name = input.required<string>();
  readonly active = input.required<boolean>();
  readonly edit = output();
  readonly toggleActive = output();
  readonly delete = output();
}
