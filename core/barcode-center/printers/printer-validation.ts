/*
 * Checks the input for a printer before anything is stored and raises with a message at the first
 * rule it breaks. General values come first, then the printer's role, its media, and each
 * calibration given per label stock. Only values that can be judged from the input alone are
 * checked here; whether a name is taken or a calibration can print is settled later, when the
 * printer is saved. The order of the checks decides which message appears if several rules are
 * broken.
 */
import { isPrinterDpi, MAX_OFFSET_DOTS, mmToDots } from '#common/labels/printer-dots';
import { PRINTER_USAGES, type PrinterInput, type ProfileCalibration } from '#common/labels/printer-records';
import { isCount, isOneOf, isRecord, trimmedText } from '#common/plain-values';
import { areAboveZero } from '../request-values.ts';
import { assertBoundaryTolerance } from '../zpl/label-geometry.ts';
import { profileCode } from './label-profiles.ts';

/** Far more than any roll has. It keeps a slip of the finger from building millions of columns. */
const MAX_COLUMNS = 100;
/**
 * Decimal fractions are not exact in floating point: 0.1 + 0.2 is not quite 0.3. An exact
 * comparison could refuse a feed that adds up on paper.
 */
const ROW_FEED_TOLERANCE_MM = 0.001;

export function validatePrinter(printer: PrinterInput): void {
  // The record check stands first, so input that is no object gets a message instead of failing on
  // a member.
  if (!isRecord(printer) || trimmedText(printer.printerName) === '') {
    throw new Error('Printer name is required.');
  }
  // A missing DPI is refused here too, before the next check puts the value in its message.
  if (!areAboveZero(printer.paperWidth, printer.paperHeight, printer.dpi)) {
    throw new Error('Printer dimensions and DPI must be greater than zero.');
  }
  if (!isPrinterDpi(printer.dpi)) {
    throw new Error(`No printer has ${printer.dpi} DPI. Enter what yours has, such as 203 or 300.`);
  }
  validateRole(printer);
  validateMedia(printer);
  for (const calibration of Object.values(printer.profileCalibrations ?? {})) {
    // A stock may be listed with an empty value, which means that it has no calibration.
    if (calibration) {
      validateCalibration(calibration);
    }
  }
  if (printer.printerType == null || printer.connectionType == null) {
    throw new Error('Printer type and connection type are required.');
  }
}

function validateRole({ printerUsage, compatibleProfiles, isDefault, isActive }: PrinterInput): void {
  const usage = printerUsage ?? 'LABEL';
  if (!isOneOf(PRINTER_USAGES, usage)) {
    throw new Error('Printer usage is invalid.');
  }
  // A receipt printer may have an empty list, but it must still be a list, because the codes are
  // walked through below.
  if (!Array.isArray(compatibleProfiles) || (compatibleProfiles.length === 0 && usage !== 'RECEIPT')) {
    throw new Error('Label printers require at least one compatible label profile.');
  }
  // A missing isActive counts as active, in line with how the column is stored.
  if (isDefault && isActive === false) {
    throw new Error('A default printer must be active.');
  }
  // Called for its error alone; the returned codes are not used.
  compatibleProfiles.forEach(profileCode);
}

function validateMedia(printer: PrinterInput): void {
  if (!isCount(printer.columnCount ?? 1)) {
    throw new Error('Column count must be a positive whole number.');
  }
  assertColumnLimit(printer);
  // The 15 and the 2 below are the same fallbacks that are stored when the input leaves these
  // values out, so the check sees what will be saved.
  const darkness = printer.darkness ?? 15;
  if (darkness < 0 || darkness > 30) {
    throw new Error('Darkness must be between 0 and 30.');
  }
  assertBoundaryTolerance(printer.boundaryToleranceDots ?? 2);
}

/** A missing member reads as NaN, so a check that lacks one of its values passes. */
function validateCalibration(calibration: ProfileCalibration): void {
  const read = (member: keyof ProfileCalibration) => Number(calibration[member] ?? Number.NaN);

  const offsets = [read('leftOffsetMm'), read('topOffsetMm')];
  // The limit is in dots, so the millimetres allowed depend on the DPI: at 203 DPI, 25 mm is about
  // 199.8 dots and passes, 25.1 mm is about 200.6 and is refused.
  if (offsets.some((offset) => Math.abs(mmToDots(offset, read('dpi'))) > MAX_OFFSET_DOTS)) {
    throw new Error('Horizontal and vertical offsets must be between -200 and +200 dots.');
  }
  if (read('verticalGapMm') < 0) {
    throw new Error('Vertical gap cannot be negative.');
  }
  // Without a tracking mode the feed is not checked, as if the media were continuous.
  const followsGaps = (calibration.mediaTracking ?? 'CONTINUOUS') !== 'CONTINUOUS';
  // A height of 22 with a gap of 2 calls for a feed of 24; a feed of 30 is off by 6 and is
  // refused.
  const feedError = Math.abs(read('rowFeedMm') - read('paperHeight') - read('verticalGapMm'));
  if (followsGaps && feedError > ROW_FEED_TOLERANCE_MM) {
    throw new Error('For GAP/NOTCH media, row feed must equal label height plus vertical gap.');
  }
  assertColumnLimit(calibration);
}

/**
 * Reads nothing but the count, so it serves the printer and a calibration alike. A missing count
 * stands for one column.
 */
function assertColumnLimit({ columnCount }: ProfileCalibration): void {
  if ((columnCount ?? 1) > MAX_COLUMNS) {
    throw new Error(`Column count cannot exceed ${MAX_COLUMNS}.`);
  }
}
