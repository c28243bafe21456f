import { Component, inject, signal } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import type { DatabaseStatus } from '#common/database/maintenance';
import { DesktopStatusClient } from '#screens/shared/clients/desktop-status-client';
import { IdentityClient } from '#screens/shared/clients/identity-client';
import { MessageBoxOutlet } from './message-box-outlet';
import { ScanWarningOutlet } from './scan-warning-outlet';

@Component({
  selector: 'app-root',
  imports: [MessageBoxOutlet, RouterOutlet, ScanWarningOutlet],
  template: '<router-outlet /><app-message-box-outlet /><app-scan-warning-outlet />',
  styles: ':host { display: block; height: 100%; }',
})
export class AppRoot {
  private readonly desktop = inject(DesktopStatusClient);

  readonly identity = inject(IdentityClient);
  /** As it was when the window started. */
  readonly databaseStatus = signal<DatabaseStatus | null>(null);

  constructor() {
    if (!this.desktop.desktopAvailable) {
      console.info('[Ormida] Running in browser mode.');
      return;
    }
    this.desktop.getDatabaseStatus().then(
      (status) => {
        this.databaseStatus.set(status);
        console.info('[Ormida] Database:', status);
      },
      (failure: unknown) => console.error('[Ormida] Identity test failed.', failure),
    );
  }
}
