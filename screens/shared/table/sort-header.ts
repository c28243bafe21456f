/*
 * Turns a table header cell into a sort button. A click changes the shared `Sorting`, and the
 * cell's `aria-sort`, its colour and its icon follow from that signal, so headers given the same
 * `Sorting` stay in step.
 */
import { Component, computed, input, output } from '@angular/core';
import { Icon } from '../ui/icon';
import type { Sorting } from './sorting';

/**
 * The keys are the values of `aria-sort` that `state` returns, which lets `icon` look them up
 * directly.
 */
const ICONS = { none: 'chevron-expand', ascending: 'arrow-up', descending: 'arrow-down' };

@Component({
  selector: 'th[appSortHeader]',
  imports: [Icon],
  template: `
    <button type="button" (click)="sort()">
      <ng-content />
      <app-icon [name]="icon()" />
    </button>
  `,
  styles: `
    button {
      display: inline-flex;
      align-items: center;
      gap: var(--om-space-1);
      border-radius: var(--om-radius-sm);
    }
    button:hover,
    :host(:not([aria-sort='none'])) button {
      color: var(--om-text);
    }
    :host(.om-num) button {
      flex-direction: row-reverse;
      text-align: right;
    }
    app-icon {
      font-size: var(--om-text-xs);
    }
  `,
  host: { scope: 'col', '[attr.aria-sort]': 'state()' },
})
export class SortHeader<Field extends string> {
  readonly appSortHeader = input.required<Field>();
  readonly sorting = input.required<Sorting<Field>>();
  readonly sorted = output();

  protected readonly state = computed(() => {
    const order = this.sorting().order();
    // Also covers a null order, where no column is sorted.
    if (order?.field !== this.appSortHeader()) {
      return 'none';
    }
    return order.direction === 'ASC' ? 'ascending' : 'descending';
  });
  protected readonly icon = computed(() => ICONS[this.state()]);

  protected sort(): void {
    this.sorting().toggle(this.appSortHeader());
    // Emitted after the toggle, so a listener already reads the new order.
    this.sorted.emit();
  }
}
