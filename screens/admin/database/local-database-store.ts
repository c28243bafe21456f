import { computed, inject, Injectable, signal } from '@angular/core';
import { type MaintenanceStatus, RESET_CONFIRMATION } from '#common/database/maintenance';
import { desktopBridge, requireGroup } from '#screens/shared/clients/desktop-bridge';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { askBeforeClosingDuring } from '#screens/shared/state/unsaved-work';
import { ActionFrame, injectCanMaintain, MAINTENANCE_FAILED } from '../parts/maintenance';

const BACK_AFTER_RESET =
  'Products, purchases, bills and shifts will come back from the off-site cloud service, but no units, barcodes or supplier balances.';
const LABELS_AFTER_RESET = 'Every label printed so far must come off: its barcode may be issued again.';

export function databaseApi() {
  return requireGroup('database', 'Local Database settings are available only in the Ormida desktop application.');
}

/**
 * The state of this computer's database, and the maintenance that takes a single step. It is kept when its screen is
 * left: the backup of a large shop takes minutes, and whoever comes back sees that it is running, or how it ended.
 */
@Injectable({ providedIn: 'root' })
export class LocalDatabaseStore {
  private readonly boxes = inject(MessageBoxes);
  private isOpen = false;

  readonly canMaintain = injectCanMaintain();
  readonly actions = new ActionFrame<'location' | 'backup' | 'restore-select' | 'erase' | 'reset'>();
  readonly feedback = this.actions.feedback;
  readonly database = signal<MaintenanceStatus | null>(null);
  readonly syncsOffSite = computed(() => this.database()?.syncsOffSite ?? false);

  open(): Promise<void> {
    this.isOpen = true;
    return this.load();
  }

  close(): void {
    this.isOpen = false;
    if (!this.actions.active()) {
      this.feedback.clear();
    }
  }

  /** Leaves the success banner of the action before it in place. */
  async load(): Promise<void> {
    try {
      this.database.set(await databaseApi().getStatus());
    } catch (failure) {
      this.feedback.addFailure(failure, MAINTENANCE_FAILED);
    }
  }

  changeDatabaseLocation(): Promise<void> {
    return this.actions.run('location', async () => {
      const change = await databaseApi().changeLocation();
      if (change.cancelled) {
        this.feedback.succeed('Database location change cancelled.');
        return;
      }
      this.feedback.succeed(
        change.restartRequired
          ? `Database copied to ${change.databasePath}. Restart Ormida to use the new location.`
          : 'The selected folder is already the active database location.',
      );
      await this.load();
    });
  }

  async backup(): Promise<void> {
    await this.actions.run('backup', async () => {
      const backup = await askBeforeClosingDuring(databaseApi().createBackup());
      this.feedback.succeed(backup.cancelled ? 'Backup cancelled.' : `Backup created: ${backup.path}`);
    });
    const failure = this.feedback.error();
    if (failure && !this.isOpen) {
      await this.boxes.alert(`No backup was created. ${failure}`);
    }
  }

  async factoryReset(): Promise<void> {
    const consequences = [
      'Factory Reset archives the local database after creating a safety backup.',
      this.syncsOffSite() && BACK_AFTER_RESET,
      // A counter's labels come from the Main / Host, which stays as it is.
      !(await isCounter()) && LABELS_AFTER_RESET,
    ].filter(Boolean);
    const confirmation = await this.boxes.prompt(`${consequences.join(' ')} Type RESET to continue.`, '', {
      heading: 'Factory Reset',
      danger: true,
    });
    if (confirmation !== RESET_CONFIRMATION) {
      this.feedback.success.set('Factory reset cancelled.');
      return;
    }
    await this.actions.run('reset', async () => {
      await databaseApi().factoryReset({ confirmation });
      this.feedback.succeed('Factory reset complete. Ormida is restarting.');
    });
  }
}

async function isCounter(): Promise<boolean> {
  return (await desktopBridge()?.activation.getInstallationMode())?.mode === 'ADDITIONAL';
}
