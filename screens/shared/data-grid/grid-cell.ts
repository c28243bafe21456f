/*
 * Displays one cell from its column, row and index. The column's template takes precedence, then
 * STATUS and BOOLEAN have their own markup, and other types show truncated text with a tooltip.
 * The raw value feeds the template, the tooltip formatter and the on or off state, while the text
 * comes from cellText.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import { Icon } from '../ui/icon';
import { cellText } from './cell-text';
import type { DataGridColumn } from './data-grid-types';
import { valueAt } from './field-path';

/** What a cell shows while it is not being edited. */
@Component({
  selector: 'app-grid-cell',
  imports: [Icon, NgTemplateOutlet],
  template: `
    @if (column().template; as template) {
      <ng-container
        [ngTemplateOutlet]="template"
        [ngTemplateOutletContext]="{ $implicit: row(), value: value(), rowIndex: rowIndex(), column: column() }"
      />
    } @else if (column().type === 'STATUS') {
      <span class="om-tag" [attr.data-tone]="isOn() ? 'success' : 'neutral'">{{ text() }}</span>
    } @else if (column().type === 'BOOLEAN') {
      <span role="img" [attr.aria-label]="isOn() ? 'Yes' : 'No'" [class]="isOn() ? 'om-text-success' : 'om-muted'">
        <app-icon [name]="isOn() ? 'check-circle-fill' : 'x-circle'" />
      </span>
    } @else {
      <div class="om-truncate" [title]="column().tooltipFormatter?.(value(), row(), rowIndex()) ?? text()">
        {{ text() }}
      </div>
    }
  `,
  styles: ':host { display: block; }',
})
export class GridCell<Row> {
  readonly column = input.required<DataGridColumn<Row>>();
  readonly row = input.required<Row>();
  readonly rowIndex = input.required<number>();

  protected readonly value = computed(() => valueAt(this.row(), this.column().field));
  /**
   * The column's formatter, if there is one, also decides the text of a STATUS tag and the
   * fallback for the tooltip.
   */
  protected readonly text = computed(() => cellText(this.column(), this.row(), this.rowIndex()));
  /**
   * Only true and the number 1 count as on; the text 'true' or a 2 does not.
   */
  protected readonly isOn = computed(() => this.value() === true || this.value() === 1);
}
