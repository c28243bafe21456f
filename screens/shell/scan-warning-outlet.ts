import { Component, inject } from '@angular/core';
import { ScanWarning } from '#screens/shared/scanner/scan-warning';
import { Banner } from '#screens/shared/ui/banner';

/** Lies above every dialog and the lock screen, and moves none of them. */
@Component({
  selector: 'app-scan-warning-outlet',
  imports: [Banner],
  template: `
    @if (warning.text(); as text) {
      <app-banner tone="warning" icon="upc-scan">{{ text }}</app-banner>
    }
  `,
  styles: `
    app-banner {
      position: fixed;
      top: var(--om-space-2);
      left: 50%;
      z-index: calc(var(--om-z-lock) + 1);
      box-shadow: var(--om-shadow-lg);
      font-weight: 500;
      translate: -50%;
      pointer-events: none;
    }
  `,
})
export class ScanWarningOutlet {
  protected readonly warning = inject(ScanWarning);
}
