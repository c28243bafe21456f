/*
 * Keeps track of which printer is the default for each label stock. The assignments live in
 * printer_profile_defaults, one row per stock, and is_default on a printer is a copy derived from
 * them. For that reason the exported functions that change assignments end by refreshing the
 * flags. They open no transaction themselves, so a caller with further writes has to wrap them in
 * its own.
 */
import { randomUUID } from 'node:crypto';
import type { LabelProfileCode } from '#common/labels/label-profiles';
import type { PrinterRow } from '#common/labels/printer-records';
import { execute, queryOne } from '#core/database/connection';
import { usablePrinterName } from '#core/receipts/printer-profiles';
import { profileCode, profileRow } from './label-profiles.ts';

/**
 * These names are also the column aliases in the query of isAnyDefault, so both must change
 * together.
 */
const PRINTER_USES = ['LABEL', 'RECEIPT'] as const;
type PrinterUse = (typeof PRINTER_USES)[number];

/** The default printer of a label profile; without a code, the default that was assigned last. */
export function getDefaultPrinter(code?: string): PrinterRow | null {
  // An assignment to an inactive printer is passed over, which can leave a stock without a
  // default. The rowid settles a tie between assignments made in the same millisecond, as
  // assignDefaults may do for several stocks.
  const printer = queryOne<PrinterRow>(
    `SELECT printer.*
     FROM printer_profile_defaults assignment
     JOIN printer_profiles printer ON printer.id = assignment.printer_id AND printer.is_active = 1
     JOIN label_profiles profile ON profile.id = assignment.label_profile_id
     WHERE @code IS NULL OR (profile.code = @code AND profile.active = 1)
     ORDER BY assignment.updated_at DESC, assignment.rowid DESC
     LIMIT 1`,
    { code: code ? profileCode(code) : null },
  );
  return printer ?? null;
}

/**
 * The caller supplies the message, since it knows what the printer was needed for.
 */
export function requireDefaultPrinter(code: LabelProfileCode, refusal: string): PrinterRow {
  const printer = getDefaultPrinter(code);
  if (!printer) {
    throw new Error(refusal);
  }
  return printer;
}

/** Makes the printer the default of these profiles, taking them from whichever printer had them. */
export function assignDefaults(printerId: string, codes: readonly LabelProfileCode[]): void {
  for (const code of codes) {
    assignDefaultPrinter(printerId, code);
  }
  // Runs once after the loop, and for an empty list too, so the flags are right even when nothing
  // was assigned.
  refreshPrinterDefaultFlags();
}

/**
 * The conflict clause needs label_profile_id to be unique, and that is what keeps a stock to one
 * default. Reassigning also renews updated_at, by which the latest default is found. An inactive
 * stock raises in profileRow.
 */
function assignDefaultPrinter(printerId: string, code: LabelProfileCode): void {
  execute(
    `INSERT INTO printer_profile_defaults (id, printer_id, label_profile_id, created_at, updated_at)
     VALUES (@id, @printerId, @profileId, @now, @now)
     ON CONFLICT (label_profile_id) DO UPDATE SET printer_id = excluded.printer_id, updated_at = excluded.updated_at`,
    { id: randomUUID(), printerId, profileId: profileRow(code).id, now: Date.now() },
  );
}

export function dropDefaults(printerId: string): void {
  execute('DELETE FROM printer_profile_defaults WHERE printer_id = ?', [printerId]);
  refreshPrinterDefaultFlags();
}

/** True for the default of a label profile, and for a default of the printing configuration that can still print. */
export function isAnyDefault(printerId: string): boolean {
  // IS yields 1 or 0 even when the stored choice is NULL, where = would yield NULL. Without a
  // settings row the result is undefined and counts as no choice.
  const chosenUses = queryOne<Record<PrinterUse, number>>(
    `SELECT default_label_printer_id IS @printerId AS LABEL, default_receipt_printer_id IS @printerId AS RECEIPT
     FROM central_print_settings WHERE id = 1`,
    { printerId },
  );
  return (
    queryOne('SELECT 1 FROM printer_profile_defaults WHERE printer_id = ?', [printerId]) !== undefined ||
    PRINTER_USES.some((use) => chosenUses?.[use] === 1 && usablePrinterName(printerId, use) !== undefined)
  );
}

/**
 * Recomputes the flag of every printer, because giving a stock to one printer may take the last
 * one from another.
 */
export function refreshPrinterDefaultFlags(): void {
  execute('UPDATE printer_profiles SET is_default = id IN (SELECT printer_id FROM printer_profile_defaults)');
}
