import { booleanAttribute, Component, input } from '@angular/core';
import type { Feedback } from '../state/feedback';
import { Banner } from './banner';

/** The banners of a `Feedback`. It takes no room while there is no message. */
@Component({
  selector: 'app-feedback',
  imports: [Banner],
  template: `
    @if (of().error(); as error) {
      <app-banner tone="danger" [dismissible]="dismissible()" (dismissed)="of().error.set('')">{{ error }}</app-banner>
    }
    @if (of().warning(); as warning) {
      <app-banner tone="warning" [dismissible]="dismissible()" (dismissed)="of().warning.set('')">{{
        warning
      }}</app-banner>
    }
    @if (of().success(); as success) {
      <app-banner tone="success" [dismissible]="dismissible()" (dismissed)="of().success.set('')">{{
        success
      }}</app-banner>
    }
  `,
  styles: ':host { display: contents; white-space: pre-line; }',
})
export class FeedbackBanners {
  readonly of = input.required<Feedback>();
  readonly dismissible = input(false, { transform: booleanAttribute });
}
