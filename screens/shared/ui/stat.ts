import { Component, input } from '@angular/core';
import { Icon } from './icon';
import type { Tone } from './tone';

/** One key figure. Several stand side by side in an `om-stats` box. */
@Component({
  selector: 'app-stat',
  imports: [Icon],
  template: `
    <div class="om-row om-row--between om-muted">
      <span class="om-small">{{ label() }}</span>
      @if (icon(); as name) {
        <app-icon [name]="name" />
      }
    </div>
    <strong [attr.data-tone]="tone()">{{ value() }}</strong>
    @if (note()) {
      <small class="om-muted">{{ note() }}</small>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      padding: var(--om-space-3) var(--om-space-4);
    }
    @media (height <= 760px) {
      :host {
        padding-block: var(--om-space-2);
      }
    }
    strong {
      font-size: var(--om-text-2xl);
      font-variant-numeric: tabular-nums;
      letter-spacing: -0.015em;
    }
    strong[data-tone] {
      color: var(--om-tone);
    }
  `,
  host: { class: 'om-card', role: 'group', '[attr.aria-label]': 'label()' },
})
export class Stat {
  readonly label = input.required<string>();
  readonly value = input.required<string | number>();
  readonly note = input<string | null>();
  readonly icon = input<string>();
  readonly tone = input<Tone>();
}
