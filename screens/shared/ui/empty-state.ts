import { booleanAttribute, Component, input } from '@angular/core';
import { Icon } from './icon';

/** Says why there is nothing to show. Its content is the button that leads on. */
@Component({
  selector: 'app-empty-state',
  imports: [Icon],
  template: `
    <span class="om-icon-tile" [class.om-icon-tile--lg]="!compact()"><app-icon [name]="icon()" /></span>
    <h2>{{ heading() }}</h2>
    @if (description()) {
      <p class="om-muted">{{ description() }}</p>
    }
    <div class="actions om-row"><ng-content /></div>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      gap: var(--om-space-1);
      padding: var(--om-space-12) var(--om-space-6);
      text-align: center;
      white-space: normal;
    }
    :host(.compact) {
      padding: var(--om-space-6) var(--om-space-4);
    }
    .om-icon-tile {
      margin-bottom: var(--om-space-2);
      color: var(--om-text-muted);
    }
    h2,
    p {
      max-width: 440px;
    }
    .actions:not(:empty) {
      margin-top: var(--om-space-3);
    }
  `,
  host: { '[class.compact]': 'compact()' },
})
export class EmptyState {
  readonly heading = input.required<string>();
  readonly description = input<string | null>();
  readonly icon = input('inbox');
  readonly compact = input(false, { transform: booleanAttribute });
}
