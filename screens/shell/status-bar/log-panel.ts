import { Component, inject } from '@angular/core';
import type { RuntimeLogLevel } from '#common/runtime-log';
import type { Tone } from '#screens/shared/ui/tone';
import { UI_KIT } from '#screens/shared/ui-kit';
import { LogPanelStore } from './log-panel-store';

const LEVELS: Record<RuntimeLogLevel, { label: string; tone: Tone }> = {
  ERROR: { label: 'Error', tone: 'danger' },
  WARN: { label: 'Warning', tone: 'warning' },
  INFO: { label: 'Info', tone: 'neutral' },
};

const LOCAL_TIME = new Intl.DateTimeFormat(undefined, { dateStyle: 'short', timeStyle: 'medium' });

@Component({
  selector: 'app-log-panel',
  imports: [UI_KIT],
  templateUrl: './log-panel.html',
  styleUrl: './log-panel.css',
})
export class LogPanel {
  protected readonly store = inject(LogPanelStore);
  protected readonly levels = LEVELS;
  protected readonly localTime = LOCAL_TIME;
}
