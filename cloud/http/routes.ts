import { z } from 'zod';
import { ACCOUNT_ROUTES } from '../accounts/account-routes.ts';
import { SYNC_ROUTES } from '../sync/sync-routes.ts';
import { route, type Route } from './route.ts';

/** Every path of the service. All are POST and all need a device token. */
export const ROUTES: ReadonlyMap<string, Route> = new Map(
  Object.entries({
    ...ACCOUNT_ROUTES,
    ...SYNC_ROUTES,
    '/v1/device/print-templates': route(z.object({}), () => ({ printTemplates: [] })),
  }),
);
