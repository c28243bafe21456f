import type { Measure } from './figure.ts';
import type { ShopSize } from './shops/kept-shops.ts';

interface Group {
  shops: ShopSize[];
  /** Loaded only in the process that measures, so that no group carries another's modules. */
  load: () => Promise<{ measure: Measure }>;
}

const BOTH: ShopSize[] = ['small', 'large'];

/** In the order of a full run. To add a group, write its file in `groups/` and list it here. */
const GROUPS: Record<string, Group> = {
  sales: { shops: BOTH, load: () => import('./groups/sales.ts') },
  inventory: { shops: BOTH, load: () => import('./groups/inventory.ts') },
  catalogue: { shops: BOTH, load: () => import('./groups/catalogue.ts') },
  printing: { shops: BOTH, load: () => import('./groups/printing.ts') },
  database: { shops: ['large'], load: () => import('./groups/database.ts') },
  bridge: { shops: BOTH, load: () => import('./groups/bridge.ts') },
  screens: { shops: ['large'], load: () => import('./groups/screens.ts') },
  stalls: { shops: ['large'], load: () => import('./groups/stalls.ts') },
  network: { shops: ['large'], load: () => import('./groups/network.ts') },
  sync: { shops: ['large'], load: () => import('./groups/sync.ts') },
  memory: { shops: ['large'], load: () => import('./groups/memory.ts') },
};

export const GROUP_NAMES = Object.keys(GROUPS);

export function groupNamed(name: string): Group {
  const group = GROUPS[name];
  if (!group) {
    throw new Error(`There is no group "${name}".`);
  }
  return group;
}
