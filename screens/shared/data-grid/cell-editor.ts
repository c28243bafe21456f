/*
 * Edits one grid cell on behalf of GridEditing, which holds the value, the lookup results and the
 * highlight. The component keeps no draft of its own: it turns keys into calls to cancel, commit,
 * choose or move, and derives what it shows from the editing signals and the column.
 */
import { afterRenderEffect, Component, computed, type ElementRef, input, untracked, viewChildren } from '@angular/core';
import { NO_VALUE } from '../format/numbers';
import { Autofocus } from '../ui/focus';
import { plainText } from './cell-text';
import type { DataGridColumn, DataGridLookupColumn } from './data-grid-types';
import { valueAt } from './field-path';
import type { GridEditing } from './grid-editing';

@Component({
  selector: 'app-cell-editor',
  imports: [Autofocus],
  templateUrl: './cell-editor.html',
  styleUrl: './cell-editor.css',
  host: { class: 'om-anchor', '(keydown)': 'onKeydown($event)' },
})
export class CellEditor<Row extends object> {
  readonly editing = input.required<GridEditing<Row>>();
  readonly column = input.required<DataGridColumn<Row>>();

  /** Written once: writing the parsed number back would swallow a typed decimal point. */
  protected readonly startText = computed(() => plainText(untracked(this.editing().value)));
  /**
   * Values are compared as JSON, so an object matches an option with the same content even when it
   * is another instance. Without a match or without options the index is -1.
   */
  protected readonly chosenOption = computed(() => {
    const chosen = JSON.stringify(this.editing().value());
    return this.column().options?.findIndex((option) => JSON.stringify(option.value) === chosen) ?? -1;
  });
  private readonly resultLines = viewChildren<ElementRef<HTMLElement>>('resultLine');

  constructor() {
    // Runs after rendering, when the highlighted line is in the DOM to scroll to.
    afterRenderEffect(() => {
      this.resultLines()[this.editing().highlighted()]?.nativeElement.scrollIntoView({ block: 'nearest' });
    });
  }

  protected onKeydown(event: KeyboardEvent): void {
    const editing = this.editing();
    const isLookup = this.column().editor === 'LOOKUP';
    const confirms = event.key === 'Enter' || event.key === 'Tab';
    if (event.key === 'Escape') {
      editing.cancel();
    } else if (confirms && isLookup) {
      editing.chooseResult();
    } else if (confirms) {
      // Shift reverses the direction for Enter as well as Tab.
      editing.commit(event.shiftKey ? -1 : 1);
    } else if (isLookup && (event.key === 'ArrowDown' || event.key === 'ArrowUp')) {
      editing.moveHighlight(event.key === 'ArrowDown' ? 1 : -1);
    } else {
      // Other keys leave before preventDefault, so typing still works.
      return;
    }
    event.preventDefault();
  }

  protected resultText(column: DataGridLookupColumn, item: unknown): string {
    const value = valueAt(item, column.field);
    return column.formatter?.(value, item) ?? plainText(value ?? NO_VALUE);
  }
}
