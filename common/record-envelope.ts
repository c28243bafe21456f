export type SyncStatus = 'PENDING' | 'SYNCED' | 'FAILED';

/** What every versioned, soft-deletable record carries besides its own fields. */
export interface RecordEnvelope {
  id: string;
  createdAt: number;
  updatedAt: number;
  createdBy: string | null;
  updatedBy: string | null;
  version: number;
  syncStatus: SyncStatus;
  isDeleted: boolean;
  deletedAt: number | null;
  deletedBy: string | null;
}

/** What a form brings to make a record: its own id for it, so that a save repeated after a lost answer makes it once. */
export interface NewRecord {
  newId?: string;
}
