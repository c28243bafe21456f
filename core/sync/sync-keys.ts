import { RESTORED_KEY } from '#core/database/sync-state';

/** The sync's durable markers in `sync_state`. An empty text means that one is not set. */
export const SYNC_KEYS = {
  /** The shop whose cloud the other markers speak of. */
  shopId: 'cloud_shop_id',
  seeded: 'initial_outbox_seeded',
  /** The rows that the seed has yet to queue. */
  seedBacklog: 'initial_outbox_backlog',
  bootstrapCompleted: 'cloud_bootstrap_completed',
  bootstrapMode: 'cloud_bootstrap_mode',
  restoredRecords: 'cloud_bootstrap_restored_records',
  restored: RESTORED_KEY,
  lastSuccessAt: 'last_successful_sync_at',
  lastPushAt: 'last_push_at',
  lastPullAt: 'last_pull_at',
  lastError: 'last_sync_error',
} as const;
