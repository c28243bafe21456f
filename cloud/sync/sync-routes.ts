/*
 * Binds the sync paths to the shapes of their request bodies and to the functions that answer
 * them.
 */
import { z } from 'zod';
import { PULL_PAGE_SIZE, SYNC_PATHS } from '#common/sync/sync-exchange';
import { route, type Route } from '../http/route.ts';
import { emptyBusinessCopy } from './empty.ts';
import { pullChanges } from './pull.ts';
import { pushChanges } from './push.ts';

const MAX_PUSH_BYTES = 32 * 1024 * 1024;

/**
 * Checks no more than the id and keeps the other fields, so that pushChanges can reject one
 * malformed change without failing the request.
 */
const pushShape = z.object({ changes: z.array(z.looseObject({ id: z.string().min(1).max(1000) })) });
/**
 * A limit above PULL_PAGE_SIZE is accepted here and cut down to it in the pull route.
 */
const pullShape = z.object({ cursor: z.string().nullish(), limit: z.int().min(1).default(PULL_PAGE_SIZE) });

export const SYNC_ROUTES: Record<string, Route> = {
  [SYNC_PATHS.push]: route(pushShape, (caller, body) => pushChanges(caller, body.changes), MAX_PUSH_BYTES),

  [SYNC_PATHS.pull]: route(pullShape, ({ database }, body) =>
    pullChanges(database, body.cursor ?? null, Math.min(body.limit, PULL_PAGE_SIZE)),
  ),

  // Nothing is hidden afterwards: the same computer may come back with a fresh or an older database.
  [SYNC_PATHS.acknowledge]: route(z.object({ eventIds: z.array(z.string()) }), () => ({})),

  [SYNC_PATHS.empty]: route(z.object({}), emptyBusinessCopy),
};
