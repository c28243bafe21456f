import type { RuntimeEnvironment } from '../runtime-log.ts';

export interface DatabaseLocation {
  environment: RuntimeEnvironment;
  databasePath: string;
  defaultDatabasePath: string;
  isCustomLocation: boolean;
}

export interface DatabaseStatus extends DatabaseLocation {
  initialized: boolean;
  databaseVersion: number | null;
  migrationCount: number | null;
  journalMode: string | null;
  foreignKeysEnabled: boolean | null;
}

export interface MaintenanceStatus extends DatabaseStatus {
  /** This database syncs with a service that keeps, and brings back, what a restore, reset or erase removes. */
  syncsOffSite: boolean;
}

export interface BackupMetadata {
  backupVersion: 1;
  createdAt: number;
  appVersion: string;
  databaseVersion: number;
  shopId: string | null;
  shopCode: string | null;
  shopName: string | null;
  sourceDatabasePath: string;
}

export type BackupResult = { cancelled: true } | { cancelled: false; path: string; metadata: BackupMetadata };

export interface RestoreSelection {
  token: string;
  fileName: string;
  metadata: BackupMetadata;
}

export const RESTORE_STAGE_PROGRESS = {
  VALIDATING: 10,
  CREATING_SAFETY_BACKUP: 20,
  CLOSING_DATABASE: 30,
  RESTORING: 50,
  RECOVERING: 55,
  OPENING_DATABASE: 65,
  RUNNING_MIGRATIONS: 75,
  VERIFYING: 90,
  RECOVERY_COMPLETE: 95,
  COMPLETED: 100,
  RESTARTING: 100,
  FAILED: 100,
  RECOVERY_FAILED: 100,
} as const;

export type RestoreStage = keyof typeof RESTORE_STAGE_PROGRESS;

export interface RestoreProgress {
  stage: RestoreStage;
  progress: number;
  message: string;
  safetyBackupPath?: string;
}

export interface RestoreResult {
  restored: true;
  safetyBackupPath: string;
}

/** What the user must type before a factory reset. */
export const RESET_CONFIRMATION = 'RESET';

export interface FactoryResetResult {
  reset: true;
  safetyBackupPath: string;
  archivedDatabasePath: string;
}

export type LocationChange = { cancelled: true } | { cancelled: false; databasePath: string; restartRequired: boolean };
