import type { Migration } from './migration.ts';
import { rewriteSellingPriceFields } from './steps/label-layouts.ts';

export const migration030ClearLegacySellingPriceAffixes: Migration = {
  version: 30,
  name: 'clear-legacy-selling-price-affixes',
  up(database) {
    rewriteSellingPriceFields(database, (field) => ({ ...field, prefix: '', suffix: '' }));
  },
};
