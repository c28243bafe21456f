import { DAY_MS, startOfLocalDay } from '#common/local-date';
import { isRecord, parseJson } from '#common/plain-values';
import { DEFAULT_POS_SETTINGS, normalizePosSettings, type PosSettings } from '#common/sales/pos-settings';
import { execute, queryAll, queryOne, queryValue, transaction, updateRow } from '#core/database/connection';
import { singleInstance } from '#core/platform/single-instance';
import { BILL_TIME_SQL, inWindowSql } from './history/history-window.ts';

const MOST_SUGGESTIONS = 12;

/** How the till works on this computer, and two small reads that it makes of this computer's own bills. */
export class PosSettingsService {
  static getInstance(): PosSettingsService {
    return singleInstance(PosSettingsService);
  }

  get(): PosSettings {
    const stored = queryOne<{ shortcutsJson: string | null }>(
      `SELECT counter_mode AS counterMode, cash_collection_mode AS cashCollectionMode,
              show_opening_cash AS showOpeningCash, show_cash_sales AS showCashSales,
              show_cash_in AS showCashIn, show_cash_out AS showCashOut,
              show_expected_cash AS showExpectedCash, show_cash_difference AS showCashDifference,
              shortcut_settings_json AS shortcutsJson
       FROM pos_settings
       WHERE id = 'default'`,
    );
    const workflow = queryValue<string>('SELECT billing_workflow FROM pos_workflow_settings WHERE id = 1');
    return normalizePosSettings({
      ...DEFAULT_POS_SETTINGS,
      ...stored,
      paymentWorkflow: workflow === 'SEPARATE_COUNTERS' ? 'SEPARATE_BILLING_CASHIER' : 'STANDARD',
      shortcuts: parseJson(stored?.shortcutsJson),
    });
  }

  save(input: unknown): PosSettings {
    if (!isRecord(input)) {
      throw new Error('Invalid POS settings.');
    }
    const settings = normalizePosSettings(input);
    const now = Date.now();
    transaction(() => {
      updateRow('pos_settings', 'default', {
        counter_mode: settings.counterMode,
        cash_collection_mode: settings.cashCollectionMode,
        show_opening_cash: Number(settings.showOpeningCash),
        show_cash_sales: Number(settings.showCashSales),
        show_cash_in: Number(settings.showCashIn),
        show_cash_out: Number(settings.showCashOut),
        show_expected_cash: Number(settings.showExpectedCash),
        show_cash_difference: Number(settings.showCashDifference),
        shortcut_settings_json: JSON.stringify(settings.shortcuts),
        updated_at: now,
      });
      // The printing configuration saves the same row. The last save of either wins.
      execute('UPDATE pos_workflow_settings SET billing_workflow = ?, updated_at = ? WHERE id = 1', [
        settings.paymentWorkflow === 'STANDARD' ? 'SINGLE_COUNTER' : 'SEPARATE_COUNTERS',
        now,
      ]);
    });
    return settings;
  }

  manualSuggestions(query = ''): string[] {
    const rows = queryAll<{ name: string }>(
      `SELECT name FROM manual_pos_items
       WHERE name LIKE ?
       ORDER BY use_count DESC, last_used_at DESC
       LIMIT ${MOST_SUGGESTIONS}`,
      [`%${query.trim()}%`],
    );
    return rows.map((row) => row.name);
  }

  completedToday(now = Date.now()): number {
    const start = startOfLocalDay(now);
    const count = queryValue<number>(
      `SELECT COUNT(*) FROM sales_invoices bill WHERE ${inWindowSql(BILL_TIME_SQL)} AND +workflow_status = 'COMPLETED'`,
      { start, end: start + DAY_MS },
    );
    return count ?? 0;
  }
}
