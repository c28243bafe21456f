/*
 * Stores, changes, switches and removes printers, and keeps the default assignments in step with
 * them. Saving and updating follow the same path: the input is validated and turned into columns,
 * then a transaction checks the name, writes the row, tries the calibrations on what was written
 * and settles the defaults. An error raised at any of these steps is meant to undo the whole
 * change. The row is read once more at the end, because settling the defaults may alter its
 * is_default.
 */
import { randomUUID } from 'node:crypto';
import type { LabelProfileCode } from '#common/labels/label-profiles';
import type { PrinterInput, PrinterRow } from '#common/labels/printer-records';
import { listOrEmpty, parseJson, trimmedText } from '#common/plain-values';
import { execute, insertRow, queryAll, queryOne, transaction, updateRow } from '#core/database/connection';
import { requiredText } from '#core/repositories/field-rules';
import { checkedColumnOffsets } from '../zpl/label-geometry.ts';
import { parseProfileCalibrations } from './calibration.ts';
import { tryChangedCalibrations } from './calibration-trial.ts';
import { assignDefaults, dropDefaults, isAnyDefault, refreshPrinterDefaultFlags } from './default-printers.ts';
import { profileCode } from './label-profiles.ts';
import { validatePrinter } from './printer-validation.ts';

export function getPrinters(): PrinterRow[] {
  return queryAll<PrinterRow>('SELECT * FROM printer_profiles ORDER BY is_default DESC, printer_name');
}

export function getPrinterById(id: string): PrinterRow | null {
  return queryOne<PrinterRow>('SELECT * FROM printer_profiles WHERE id = ?', [requiredText(id, 'Printer ID')]) ?? null;
}

export function requirePrinter(id: string): PrinterRow {
  const printer = getPrinterById(id);
  if (!printer) {
    throw new Error('Printer not found.');
  }
  return printer;
}

/**
 * A printer that is missing and one that is switched off give the same error.
 */
export function requireActivePrinter(id: string): PrinterRow {
  const printer = getPrinterById(id);
  if (!printer?.is_active) {
    throw new Error('Active printer not found.');
  }
  return printer;
}

/**
 * The compatible stocks are stored as a JSON list of codes, as printerColumns writes it.
 */
export function printerSupports(printer: PrinterRow, code: LabelProfileCode): boolean {
  return listOrEmpty(parseJson(printer.compatible_profiles)).includes(code);
}

export function savePrinter(input: PrinterInput): PrinterRow {
  validatePrinter(input);
  const id = randomUUID();
  // Built before the transaction: column offsets that are no valid numbers already raise here,
  // with nothing written.
  const columns = printerColumns(input);
  return transaction(() => {
    assertNameIsFree(columns.printer_name, id);
    insertRow('printer_profiles', { id, ...columns });
    // The trial takes the row as read back, so it judges the values that printing will later read.
    // No earlier row is passed, so every calibrated stock is tried.
    tryChangedCalibrations(requirePrinter(id));
    // The empty list still matters: it refreshes is_default, which the inserted columns leave out.
    assignDefaults(id, input.isDefault ? input.compatibleProfiles : []);
    return requirePrinter(id);
  });
}

/** With `isDefault` the printer becomes the default of every profile it suits; without, of none. */
export function updatePrinter(printerId: string, input: PrinterInput): PrinterRow {
  const id = requiredText(printerId, 'Printer ID');
  validatePrinter(input);
  // Read before the write, for two uses: it supplies the usage and calibrations the input leaves
  // out, and it is what the trial compares the new row with.
  const stored = requirePrinter(id);
  const columns = printerColumns(input, stored);
  return transaction(() => {
    assertNameIsFree(columns.printer_name, id);
    updateRow('printer_profiles', id, columns);
    tryChangedCalibrations(requirePrinter(id), stored);
    // All assignments go first, so a stock the printer no longer suits does not keep it. A printer
    // that was the default of two stocks and now suits one leaves the other without a default.
    dropDefaults(id);
    assignDefaults(id, input.isDefault ? input.compatibleProfiles : []);
    return requirePrinter(id);
  });
}

/**
 * Adds one stock to those the printer is the default for and leaves its other assignments alone.
 * The printer must be active and list the stock as compatible.
 */
export function setDefaultPrinter(printerId: string, labelProfile: string): PrinterRow {
  const id = requiredText(printerId, 'Printer ID');
  const code = profileCode(labelProfile);
  if (!printerSupports(requireActivePrinter(id), code)) {
    throw new Error('Printer is not compatible with the label profile.');
  }
  return transaction(() => {
    assignDefaults(id, [code]);
    return requirePrinter(id);
  });
}

export function activatePrinter(printerId: string): PrinterRow {
  const id = requiredText(printerId, 'ID');
  // Zero changed rows means that no printer has this id. Activating does not bring back the
  // defaults that deactivatePrinter dropped.
  if (updateRow('printer_profiles', id, { is_active: 1 }) === 0) {
    throw new Error('Record not found.');
  }
  return requirePrinter(id);
}

/**
 * Also takes the printer out of the stock defaults and clears it as the chosen label printer, so
 * neither points to a printer that is switched off. An unknown id changes nothing and raises at
 * the final read.
 */
export function deactivatePrinter(printerId: string): PrinterRow {
  const id = requiredText(printerId, 'Printer ID');
  return transaction(() => {
    updateRow('printer_profiles', id, { is_active: 0 });
    dropDefaults(id);
    execute('UPDATE central_print_settings SET default_label_printer_id = NULL WHERE default_label_printer_id = ?', [
      id,
    ]);
    return requirePrinter(id);
  });
}

/** Jobs and history rows keep naming the printer. */
export function deletePrinter(printerId: string): { id: string } {
  const id = requiredText(printerId, 'Printer ID');
  // The refusal comes before any write, so the stocks keep their default until another printer
  // takes over.
  if (isAnyDefault(id)) {
    throw new Error('Set another printer as default before removing this printer.');
  }
  requirePrinter(id);
  return transaction(() => {
    // What refers to the printer is cleared before the row itself goes. Assignments to stocks need
    // no deletion here, since isAnyDefault has just ruled them out.
    execute('DELETE FROM receipt_printer_profile_settings WHERE printer_id = ?', [id]);
    execute('UPDATE receipt_printer_settings SET printer_id = NULL WHERE printer_id = ?', [id]);
    // NULLIF empties a choice only if it names this printer. That can still be so after the check
    // above, which lets a choice pass when the printer is not usable for that purpose.
    execute(
      `UPDATE central_print_settings
       SET default_label_printer_id = NULLIF(default_label_printer_id, @id),
           default_receipt_printer_id = NULLIF(default_receipt_printer_id, @id)`,
      { id },
    );
    execute('DELETE FROM printer_profiles WHERE id = ?', [id]);
    refreshPrinterDefaultFlags();
    return { id };
  });
}

function assertNameIsFree(name: string, ownId: string): void {
  // Leaving out the printer's own row lets an update keep its name. A new printer passes its fresh
  // id, which matches no row.
  if (queryOne('SELECT 1 FROM printer_profiles WHERE printer_name = ? AND id <> ?', [name, ownId])) {
    throw new Error('Printer name must be unique.');
  }
}

/** `is_default` is not among them: it is derived from the default assignments. */
function printerColumns(input: PrinterInput, stored?: PrinterRow): Omit<PrinterRow, 'id' | 'is_default'> {
  // Both gaps fall back to gapMm and that to 2, so a height of 22 mm with no gap given is stored
  // with a row feed of 24.
  const columnCount = input.columnCount ?? 1;
  const gap = input.gapMm ?? 2;
  const verticalGap = input.verticalGapMm ?? gap;
  // Usage and calibrations left out of the input keep their stored values. Other optional fields
  // go back to the fixed defaults below: an update without printSpeed stores 3, and one without
  // isActive stores the printer as active.
  return {
    printer_name: trimmedText(input.printerName),
    printer_type: input.printerType,
    printer_usage: input.printerUsage ?? stored?.printer_usage ?? 'LABEL',
    connection_type: input.connectionType,
    paper_width: input.paperWidth,
    paper_height: input.paperHeight,
    dpi: input.dpi,
    compatible_profiles: JSON.stringify(input.compatibleProfiles),
    is_active: input.isActive === false ? 0 : 1,
    print_speed: input.printSpeed ?? 3,
    darkness: input.darkness ?? 15,
    media_tracking: input.mediaTracking ?? 'GAP',
    media_width_mm: input.mediaWidthMm ?? input.paperWidth,
    column_count: columnCount,
    column_pitch_mm: input.columnPitchMm ?? input.paperWidth,
    gap_mm: gap,
    horizontal_gap_mm: input.horizontalGapMm ?? gap,
    vertical_gap_mm: verticalGap,
    row_feed_mm: input.rowFeedMm ?? input.paperHeight + verticalGap,
    boundary_tolerance_dots: input.boundaryToleranceDots ?? 2,
    left_offset_mm: input.leftOffsetMm ?? 0,
    top_offset_mm: input.topOffsetMm ?? 0,
    column_offsets_json: JSON.stringify(checkedColumnOffsets(input.columnOffsets ?? [], columnCount)),
    profile_calibrations_json: JSON.stringify(input.profileCalibrations ?? parseProfileCalibrations(stored)),
  };
}
