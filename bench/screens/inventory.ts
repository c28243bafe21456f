import type { Page } from '@playwright/test';
import { openRoute } from '#tests/support/sign-in';
import type { Figure } from '../figure.ts';
import { SEARCH_TEXTS } from '../shops/vocabulary.ts';
import { menuLink, timePaints, timeTyping } from './painting.ts';

const VISITS = 3;

export async function measureInventory(page: Page, barcode: string): Promise<Figure[]> {
  const loading: number[] = [];
  const usable: number[] = [];
  for (let visit = 0; visit < VISITS; visit += 1) {
    await openRoute(page, '/dashboard');
    const [untilLoading = NaN, untilRows = NaN] = await timePaints(page, () => menuLink(page, '/inventory').click(), [
      'app-batch-table app-loading-state',
      'app-batch-table tr[tabindex]',
    ]);
    loading.push(untilLoading);
    usable.push(untilRows);
  }

  const field = page.getByRole('searchbox');
  const ofWords = await timeTyping(field, [...SEARCH_TEXTS.common, ...SEARCH_TEXTS.rare]);
  const ofBarcode = await timeTyping(field, [barcode]);
  return [
    { name: 'Inventory, until its loading state', samples: loading, targets: [{ under: 100 }] },
    { name: 'Inventory, until it is usable', samples: usable, targets: [{ under: 4000 }] },
    { name: 'Inventory search, keystroke of a word', samples: ofWords, targets: [{ under: 100 }] },
    { name: 'Inventory search, keystroke of a barcode', samples: ofBarcode, targets: [{ under: 100 }] },
  ];
}
