/*
 * Brings the core up from the host's platform and shell to a running window, and takes it down
 * again. The outer function prepares the platform, file privacy and logging, then turns whatever
 * the inner start throws into an error box and a FAILED outcome. Database failures are handled
 * apart, with advice that depends on the cause and on the role of this computer. Closing the
 * window and quitting come back through the two callbacks given to the shell.
 */
import path from 'node:path';
import { messageOf } from '#common/failure-text';
import { backgroundThreads } from '#core/database/background-threads';
import { DatabaseLocationError, DatabaseLocationService } from '#core/database/database-location-service';
import { DatabaseManagementService } from '#core/database/database-management-service';
import { DatabaseManager } from '#core/database/database-manager';
import { MachineConfigurationStore } from '#core/installation/machine-configuration-store';
import { log } from '#core/logging/log';
import { RuntimeLogService } from '#core/logging/runtime-log-service';
import { type DesktopShell, setDesktopShell } from '#core/platform/desktop-shell';
import { FULL_DISK_ADVICE, isDiskFull } from '#core/platform/full-disk';
import { type Platform, setPlatform, userDataPath } from '#core/platform/platform';
import { keepFilesPrivate } from '#core/platform/private-files';
import { requestSync, startBackgroundServices, stopBackgroundServices } from './background-services.ts';
import { connectAreas } from './connect-areas.ts';
import { registerHandlers } from './register-handlers.ts';

const START_FAILURE_TITLE = 'Ormida ERP could not start';

export type StartOutcome = 'RUNNING' | 'ALREADY_RUNNING' | 'FAILED';

/**
 * The order is a contract: no handler exists before the database is open, and no window before every handler, so a
 * page's first request always finds both. Unless the outcome is "RUNNING", the host has been asked to quit.
 */
export async function startDesktopCore(platform: Platform, shell: DesktopShell): Promise<StartOutcome> {
  // The platform has to be set first, since the user data folder and the runtime log below depend
  // on it.
  setPlatform(platform);
  setDesktopShell(shell);
  // Done before the log service exists, because its construction already creates a folder in
  // there.
  keepFilesPrivate(userDataPath());
  RuntimeLogService.getInstance().installAutomaticCapture();
  log.info('[Startup] Runtime environment', { mode: platform.environment, userData: userDataPath() });

  // A database failure does not arrive here: openDatabase has shown its own box and answered
  // false, so the user sees only one.
  const outcome = await start(shell).catch(async (failure: unknown) => {
    log.error('[Startup] Unhandled application startup failure.', failure);
    await shell.showErrorBox(START_FAILURE_TITLE, messageOf(failure));
    return 'FAILED' as const;
  });
  // A second instance quits here too, but without an error box.
  if (outcome !== 'RUNNING') {
    platform.quit();
  }
  return outcome;
}

async function start(shell: DesktopShell): Promise<StartOutcome> {
  // Asked before anything touches the database, so a second instance leaves without opening it or
  // registering the shutdown.
  if (!(await shell.requestSingleInstanceLock())) {
    return 'ALREADY_RUNNING';
  }
  // Registered before the database opens, so that quitting after a failed start also runs the
  // shutdown.
  shell.onBeforeQuit(shutDown);
  await shell.whenReady();

  // Has to precede the opening, because it registers the template step that runs after it.
  connectAreas();
  if (!(await openDatabase(shell))) {
    return 'FAILED';
  }
  registerHandlers();
  await shell.createMainWindow({ mayClose, focused: () => requestSync('FOCUS') });
  startBackgroundServices();
  shell.onResume(() => requestSync('RESUME'));
  return 'RUNNING';
}

async function openDatabase(shell: DesktopShell): Promise<boolean> {
  try {
    DatabaseManager.getInstance().initialize();
    return true;
  } catch (failure) {
    const error = messageOf(failure);
    const stack = failure instanceof Error ? failure.stack : undefined;
    log.error('[Startup] Database initialization failed.', { operation: 'DatabaseManager.initialize', error, stack });
    await shell.showErrorBox(START_FAILURE_TITLE, adviceOn(failure).join('\n\n'));
    return false;
  }
}

function adviceOn(failure: unknown): string[] {
  const problem = [
    'Database initialization failed.',
    messageOf(failure),
    'No data was deleted. Review the development log before retrying.',
  ];
  // Returns before the location is asked for, so this case names no database file to move.
  if (failure instanceof DatabaseLocationError) {
    return [...problem, refillingAdvice()];
  }
  const { databasePath } = DatabaseLocationService.getInstance().getInfo();
  // On a full disk the advice stands alone: moving files as damaged or restoring a backup would
  // not help there.
  return isDiskFull(failure, path.dirname(databasePath))
    ? [FULL_DISK_ADVICE]
    : [...problem, damageAdvice(databasePath), refillingAdvice()];
}

/**
 * In WAL mode SQLite keeps ormida.db-wal and ormida.db-shm beside ormida.db. They belong to the
 * same database and have to move with it.
 */
function damageAdvice(databasePath: string): string {
  return (
    `If ${databasePath} is damaged, move it, and every file whose name begins like it, into another folder. Then ` +
    'start Ormida ERP again.'
  );
}

function refillingAdvice(): string {
  // A computer without a stored configuration gets the backup advice, like any that is not an
  // Additional System.
  return MachineConfigurationStore.getInstance().get()?.mode === 'ADDITIONAL'
    ? "This computer is an Additional System, and the shop's data is safe at the Main / Host. Restore no backup, here " +
        'or there: only the printers of this computer have to be set up again.'
    : 'Before trading with an empty database, restore your latest backup under Settings, Local Database.';
}

/**
 * Answers false during maintenance such as a restore, which keeps the window open until it has
 * finished.
 */
function mayClose(): boolean {
  const blocked = DatabaseManagementService.isMaintenanceActive();
  if (blocked) {
    log.warn('[DatabaseRestore] Window close blocked while database maintenance is active.');
  }
  return !blocked;
}

/** The database closes at once; only a host that can wait needs the answer. */
async function shutDown(): Promise<void> {
  // Both calls begin their work here, before the close, but are awaited only after it. Awaiting
  // them first would leave the database open if the host quits without waiting.
  const stopped = [stopBackgroundServices(), backgroundThreads.abandonJobs()];
  DatabaseManager.getInstance().close();
  await Promise.all(stopped);
}
