import type { Migration } from './migration.ts';
import { rewriteSellingPriceFields } from './steps/label-layouts.ts';
import { withoutKeys } from './steps/stored-json.ts';

const DRAWN_GLYPH_SETTINGS = ['currencyGlyphWidth', 'currencyGlyphHeight', 'currencyOffsetX', 'currencyOffsetY'];

export const migration031NormalizeUnicodeSellingPrice: Migration = {
  version: 31,
  name: 'normalize-unicode-selling-price',
  up(database) {
    rewriteSellingPriceFields(database, (field) => ({
      ...withoutKeys(field, DRAWN_GLYPH_SETTINGS),
      prefix: '',
      suffix: '',
      boldSimulation: false,
    }));
  },
};
