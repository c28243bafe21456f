/*
 * Translates receipt settings between their database row and the ReceiptSettings object. Reading
 * tries the printer's own row, then the shared row, then built-in defaults, so it yields a
 * complete object even on an empty database. Writing touches the per-printer table alone and
 * leaves the shared row as it was. A new setting needs a column in SettingsRow and a line in both
 * directions.
 */
import type { CurrencySymbolMode, CutMode, ReceiptSettings } from '#common/receipts/printing-configuration';
import { execute, insertRow, queryOne } from '#core/database/connection';
import { flag } from '#core/repositories/field-rules';

/**
 * Switches are stored as numbers, where 1 means on. The printer id and the update time are left
 * out because the writer adds them at the insert.
 */
interface SettingsRow {
  paper_width_mm: number;
  characters_per_line: number;
  encoding: string;
  currency_symbol_mode: CurrencySymbolMode;
  auto_cut: number;
  cut_mode: CutMode;
  /**
   * The feed before the cut is kept twice, in lines here and in pixels below; the two are read and
   * written independently.
   */
  bottom_feed_before_cut_lines: number;
  top_feed_px: number;
  bottom_feed_before_cut_px: number;
  print_logo: number;
  print_shop_header: number;
  print_tax_summary: number;
  print_payment_details: number;
  print_footer: number;
  footer_text: string;
  copies: number;
  open_cash_drawer: number;
  is_enabled: number;
  auto_print_after_payment: number;
}

/** A printer without settings of its own takes the older single set. */
export function readReceiptSettings(printerId: string | null): ReceiptSettings {
  // A null printer id matches no row, since an SQL comparison with NULL is never true, so it ends
  // up at the shared row. Partial makes the compiler demand a fallback for each column, which the
  // empty object relies on.
  const row: Partial<SettingsRow> =
    queryOne<SettingsRow>('SELECT * FROM receipt_printer_profile_settings WHERE printer_id = ?', [printerId]) ??
    queryOne<SettingsRow>('SELECT * FROM receipt_printer_settings WHERE id = 1') ??
    {};
  // With no row at all, each switch comes out false, including isEnabled, because undefined is not
  // 1. A paper width other than 58 becomes 80, so a stored 72 reads as 80. The ?? fallbacks
  // replace only null or undefined, so a stored 0 for a feed is kept.
  return {
    printerId,
    paperWidthMm: row.paper_width_mm === 58 ? 58 : 80,
    charactersPerLine: row.characters_per_line ?? 48,
    encoding: row.encoding ?? 'UTF-8',
    currencySymbolMode: row.currency_symbol_mode ?? 'AUTO',
    autoCut: row.auto_cut === 1,
    cutMode: row.cut_mode ?? 'PARTIAL',
    bottomFeedBeforeCutLines: row.bottom_feed_before_cut_lines ?? 4,
    topFeedPx: row.top_feed_px ?? 0,
    bottomFeedBeforeCutPx: row.bottom_feed_before_cut_px ?? 24,
    printLogo: row.print_logo === 1,
    printShopHeader: row.print_shop_header === 1,
    printTaxSummary: row.print_tax_summary === 1,
    printPaymentDetails: row.print_payment_details === 1,
    printFooter: row.print_footer === 1,
    footerText: row.footer_text ?? '',
    copies: row.copies ?? 1,
    openCashDrawer: row.open_cash_drawer === 1,
    isEnabled: row.is_enabled === 1,
    autoPrintAfterPayment: row.auto_print_after_payment === 1,
  };
}

/** Replaces the printer's row, inside the caller's transaction. */
export function writeReceiptSettings(printerId: string, settings: ReceiptSettings, now: number): void {
  // The full SettingsRow type, unlike the partial one used for reading, turns a forgotten column
  // into a compile error.
  const row: SettingsRow = {
    paper_width_mm: settings.paperWidthMm,
    characters_per_line: settings.charactersPerLine,
    encoding: settings.encoding,
    currency_symbol_mode: settings.currencySymbolMode,
    auto_cut: flag(settings.autoCut),
    cut_mode: settings.cutMode,
    bottom_feed_before_cut_lines: settings.bottomFeedBeforeCutLines,
    top_feed_px: settings.topFeedPx,
    bottom_feed_before_cut_px: settings.bottomFeedBeforeCutPx,
    print_logo: flag(settings.printLogo),
    print_shop_header: flag(settings.printShopHeader),
    print_tax_summary: flag(settings.printTaxSummary),
    print_payment_details: flag(settings.printPaymentDetails),
    print_footer: flag(settings.printFooter),
    footer_text: settings.footerText ?? '',
    copies: settings.copies,
    open_cash_drawer: flag(settings.openCashDrawer),
    is_enabled: flag(settings.isEnabled),
    auto_print_after_payment: flag(settings.autoPrintAfterPayment),
  };
  // Deleting first lets one path serve both new and known printers. Between the two statements the
  // printer has no row, which is why both must share a transaction.
  execute('DELETE FROM receipt_printer_profile_settings WHERE printer_id = ?', [printerId]);
  insertRow('receipt_printer_profile_settings', { ...row, printer_id: printerId, updated_at: now });
}
