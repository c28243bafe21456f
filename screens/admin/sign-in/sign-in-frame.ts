import { Component, input, numberAttribute } from '@angular/core';

/** The window of a screen that stands outside the shell: one card in the middle. */
@Component({
  selector: 'app-sign-in-frame',
  template: '<main class="om-card om-stack" [style.width.px]="width()"><ng-content /></main>',
  styles: `
    :host {
      grid-template-columns: minmax(0, 1fr);
      min-height: 100vh;
      padding: var(--om-space-4);
      background: var(--om-bg-glow);
    }
    main {
      --om-gap: var(--om-space-6);

      max-width: 100%;
      padding: var(--om-space-8);
      border-radius: var(--om-radius-xl);
      box-shadow: var(--om-shadow);
    }
    @media (height <= 760px) {
      main {
        --om-gap: var(--om-space-4);

        padding-block: var(--om-space-5);
      }
    }
  `,
  host: { class: 'om-centered' },
})
export class SignInFrame {
  /** In pixels. */
  readonly width = input.required({ transform: numberAttribute });
}
