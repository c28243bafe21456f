import { Component, input } from '@angular/core';
import type { Feedback } from '../state/feedback';
import { FeedbackBanners } from './feedback-banners';

/** The banners of a long page. They stay in view, since the button that caused them may be far below. */
@Component({
  selector: 'app-pinned-feedback',
  imports: [FeedbackBanners],
  template: '<app-feedback dismissible [of]="of()" />',
  styles: `
    :host {
      position: sticky;
      top: var(--om-space-2);
      z-index: var(--om-z-menu);
      border-radius: var(--om-radius);
      background: var(--om-bg);
      /* The second shadow hides what scrolls through the gap above. */
      box-shadow:
        var(--om-shadow-sm),
        0 calc(-1 * var(--om-space-3)) var(--om-bg);
    }
    :host(.silent) {
      display: none;
    }
  `,
  host: { class: 'om-stack om-gap-2', '[class.silent]': '!of().error() && !of().warning() && !of().success()' },
})
export class PinnedFeedback {
  readonly of = input.required<Feedback>();
}
