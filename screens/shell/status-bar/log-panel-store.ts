import { computed, inject, Injectable, signal } from '@angular/core';
import { isOneOf } from '#common/plain-values';
import type { RuntimeLogEntry, RuntimeLogLevel } from '#common/runtime-log';
import { desktopBridge } from '#screens/shared/clients/desktop-bridge';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { StatusStore } from './status-store';
import { formatEntry, supportReport } from './support-report';

const LOADED_ENTRIES = 1000;

/** The log panel. Its entries and filters outlive a closing. */
@Injectable()
export class LogPanelStore {
  private readonly status = inject(StatusStore);
  private readonly boxes = inject(MessageBoxes);
  private readonly logEntries = signal<readonly RuntimeLogEntry[]>([]);

  readonly logSearch = signal('');
  readonly logLevel = signal<RuntimeLogLevel | 'ALL'>('ALL');
  readonly logMessage = new Feedback();
  readonly logLoading = new LatestRequest();
  readonly exporting = new Busy();

  readonly filteredLogs = computed(() => {
    const search = this.logSearch().trim().toLowerCase();
    return this.logEntries().filter(
      ({ level, module, message, details, stack }) =>
        (this.logLevel() === 'ALL' || level === this.logLevel()) &&
        [module, message, details, stack].join(' ').toLowerCase().includes(search),
    );
  });

  openLogs(): Promise<void> {
    this.status.logOpen.set(true);
    this.status.unreadErrors.set(0);
    return this.loadLogs();
  }

  closeLogs(): void {
    this.status.logOpen.set(false);
    this.logMessage.clear();
  }

  setLogLevel(level: string): void {
    if (isOneOf(['ALL', 'ERROR', 'WARN', 'INFO'], level)) {
      this.logLevel.set(level);
    }
  }

  async loadLogs(): Promise<void> {
    const logs = desktopBridge()?.logs;
    if (!logs) {
      this.logEntries.set([]);
      this.logMessage.refuse('Live logs are available in the desktop application.');
      return;
    }
    await this.logLoading.run(
      () => logs.list({ limit: LOADED_ENTRIES }),
      (entries) => {
        this.logEntries.set(entries);
        this.logMessage.clear();
      },
      (failure) => this.logMessage.fail(failure, 'Unable to load application logs.'),
    );
  }

  async clearLogs(): Promise<void> {
    const confirmed = await this.boxes.confirm('Clear the saved Ormida technical logs on this computer?', {
      danger: true,
    });
    const logs = desktopBridge()?.logs;
    if (!confirmed || !logs) {
      return;
    }
    await this.logMessage.attempt('Unable to clear logs.', async () => {
      await logs.clear();
      this.logEntries.set([]);
      this.status.unreadErrors.set(0);
      this.logMessage.succeed('Logs cleared.');
    });
  }

  async exportLogs(): Promise<void> {
    const logs = desktopBridge()?.logs;
    if (!logs) {
      return;
    }
    await this.exporting.run(() =>
      this.logMessage.attempt('Unable to export logs.', async () => {
        const { cancelled, filePath } = await logs.export();
        if (!cancelled) {
          this.logMessage.succeed(`Support log exported to ${filePath || 'the selected file'}.`);
        }
      }),
    );
  }

  copySupportReport(): Promise<void> {
    const report = supportReport(this.status.runtimeInfo(), this.status.databaseStatus(), this.logEntries());
    return this.copy(report, 'Support report copied.', 'Unable to copy the support report.');
  }

  copyEntry(entry: RuntimeLogEntry): Promise<void> {
    return this.copy(formatEntry(entry), 'Log entry copied.', 'Unable to copy the log entry.');
  }

  private async copy(text: string, copied: string, refused: string): Promise<void> {
    try {
      await navigator.clipboard.writeText(text);
      this.logMessage.succeed(copied);
    } catch {
      this.logMessage.refuse(refused);
    }
  }
}
