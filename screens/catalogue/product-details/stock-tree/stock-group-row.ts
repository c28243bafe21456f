import { Component, input } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import type { OpenKeys } from '../../shared/open-keys';
import type { StockGroup } from './stock-nodes';

/** The line of a model or color. Its content, the actions, stands at its end. */
@Component({
  selector: 'app-stock-group-row',
  imports: [UI_KIT],
  template: `
    @let open = openKeys().has(group().key);
    <button type="button" class="om-row om-fill" [attr.aria-expanded]="open" (click)="openKeys().toggle(group().key)">
      <app-icon class="om-muted" [name]="open ? 'chevron-down' : 'chevron-right'" />
      <strong class="om-truncate">{{ group().name }}</strong>
      <span class="om-muted om-small om-nowrap">{{ note() }}</span>
    </button>
    <p class="count">
      <span class="om-muted om-small">Available</span> <strong>{{ group().available }}</strong>
    </p>
    <p class="count">
      <span class="om-muted om-small">Sold</span> <strong>{{ group().sold }}</strong>
    </p>
    <ng-content />
  `,
  styles: `
    :host {
      padding: 0 var(--om-space-4);
    }
    button {
      height: 44px;
      outline-offset: -2px;
    }
    .count {
      display: flex;
      align-items: baseline;
      gap: var(--om-space-2);
      min-width: 96px;
      font-variant-numeric: tabular-nums;
    }
  `,
  host: { class: 'om-row om-gap-3', role: 'group', '[attr.aria-label]': 'group().name' },
})
export class StockGroupRow {
  readonly group = input.required<StockGroup>();
  readonly note = input.required<string>();
  readonly openKeys = input.required<OpenKeys>();
}
