import { booleanAttribute, Component, input } from '@angular/core';

@Component({
  selector: 'app-loading-state',
  template: '<span class="om-spinner" aria-hidden="true"></span>{{ text() }}',
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: var(--om-space-3);
      padding: var(--om-space-12) var(--om-space-6);
      color: var(--om-text-muted);
    }
    :host(.overlay) {
      position: absolute;
      inset: 0;
      z-index: var(--om-z-sticky);
      padding: 0;
      background: color-mix(in srgb, var(--om-surface) 72%, transparent);
    }
    .om-spinner {
      color: var(--om-accent);
      font-size: var(--om-text-2xl);
    }
  `,
  host: { role: 'status', '[class.overlay]': 'overlay()' },
})
export class LoadingState {
  readonly text = input('Loading…');
  /** Lies over its positioned parent, so that what is already shown stays in place. */
  readonly overlay = input(false, { transform: booleanAttribute });
}
