/*
 * Lets a page look after one database: its status and location, backup and restore, erasing and
 * reset. Restoring takes two calls, since `selectRestore` may answer null and `restoreBackup`
 * wants a token. `eraseDataPreview` takes the same selection that `eraseData` then takes beside a
 * confirmation.
 */
import type { ErasePlan, EraseResult, EraseSelection } from '../../database/erase.ts';
import type {
  BackupResult,
  FactoryResetResult,
  LocationChange,
  MaintenanceStatus,
  RestoreResult,
  RestoreSelection,
} from '../../database/maintenance.ts';

/** Always this computer's own database, also on an Additional System. */
export interface DatabaseApi {
  getStatus(): MaintenanceStatus;
  changeLocation(): LocationChange;
  createBackup(): BackupResult;
  selectRestore(): RestoreSelection | null;
  restoreBackup(input: { token: string }): RestoreResult;
  openBackupFolder(input: { path: string }): void;
  exitApplication(): void;
  rebuildFromCloud(): void;
  eraseDataPreview(input: EraseSelection): ErasePlan;
  eraseData(input: { selection: EraseSelection; confirmation: string }): EraseResult;
  factoryReset(input: { confirmation: string }): FactoryResetResult;
}
