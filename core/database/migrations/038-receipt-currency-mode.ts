import type { Migration } from './migration.ts';
import { addReceiptSettings } from './steps/receipt-settings.ts';

export const migration038ReceiptCurrencyMode: Migration = {
  version: 38,
  name: 'receipt-currency-symbol-mode',
  up(database) {
    addReceiptSettings(database, {
      currency_symbol_mode: `TEXT NOT NULL DEFAULT 'AUTO' CHECK (currency_symbol_mode IN ('AUTO', 'RUPEE', 'RS'))`,
    });
  },
};
