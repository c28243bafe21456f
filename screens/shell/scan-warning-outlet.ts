import { Component, inject } from '@angular/core';
import { ScanWarning } from '#screens/shared/scanner/scan-warning';
import { Banner } from '#screens/shared/ui/banner';

/** Lies above every dialog, and moves none of them. */
@Component({
  selector: 'app-scan-warning-outlet',
  imports: [Banner],
  template: `
    @if (warning.visible()) {
      <app-banner tone="warning" icon="upc-scan">
        The scan was not taken. Finish or close the dialog, then scan again.
      </app-banner>
    }
  `,
  styles: `
    app-banner {
      position: fixed;
      top: var(--om-space-2);
      left: 50%;
      z-index: var(--om-z-toast);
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
