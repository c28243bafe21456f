import { Component, inject } from '@angular/core';
import { Icon } from '#screens/shared/ui/icon';
import { LogPanel } from './log-panel';
import { LogPanelStore } from './log-panel-store';
import { StatusStore } from './status-store';

const CLOUD_STATES = {
  ONLINE: { label: 'Connected', tone: 'success' },
  OFFLINE: { label: 'Offline', tone: 'warning' },
  VIA_HOST: { label: 'via Main / Host', tone: 'neutral' },
  NOT_CONFIGURED: { label: 'Not configured', tone: 'neutral' },
};

@Component({
  selector: 'app-statusbar',
  imports: [Icon, LogPanel],
  providers: [LogPanelStore, StatusStore],
  templateUrl: './statusbar.html',
  styleUrl: './statusbar.css',
})
export class Statusbar {
  protected readonly status = inject(StatusStore);
  protected readonly logs = inject(LogPanelStore);
  protected readonly cloudStates = CLOUD_STATES;

  constructor() {
    void this.status.start();
  }
}
