import { Component, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { DesktopStatusClient } from '#screens/shared/clients/desktop-status-client';
import { MessageBoxOutlet } from './message-box-outlet';

@Component({
  selector: 'app-root',
  imports: [MessageBoxOutlet, RouterOutlet],
  template: '<router-outlet /><app-message-box-outlet />',
  styles: ':host { display: block; height: 100%; }',
})
export class AppRoot {
  private readonly desktop = inject(DesktopStatusClient);

  constructor() {
    if (!this.desktop.desktopAvailable) {
      console.info('[Ormida] Running in browser mode.');
      return;
    }
    this.desktop.getDatabaseStatus().then(
      (status) => console.info('[Ormida] Database:', status),
      (failure: unknown) => console.error('[Ormida] Identity test failed.', failure),
    );
  }
}
