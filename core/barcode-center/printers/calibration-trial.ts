/*
 * Tries out a printer's calibrations by generating one row of sample labels for each label stock
 * that has one, so that settings which cannot print are refused while the printer is being saved.
 * Each stock's settings are resolved from the printer row and, when an earlier row is given,
 * compared with what that row resolves to; those that differ go through the trial. The trial
 * reports by raising, and the generated label is dropped.
 */
import { isDeepStrictEqual } from 'node:util';
import { defaultLayout } from '#common/labels/built-in-layouts';
import { LABEL_PROFILES } from '#common/labels/label-profiles';
import type { PrinterRow } from '#common/labels/printer-records';
import { standardCalibration } from '#common/labels/standard-calibrations';
import { columnAreas } from '../zpl/label-geometry.ts';
import type { PrintSettings } from '../zpl/print-settings.ts';
import { ZplLabelGeneratorService } from '../zpl/zpl-label-generator-service.ts';
import { parseProfileCalibrations, printSettings } from './calibration.ts';
import { profileRow } from './label-profiles.ts';

const TRIAL_LABEL = { shopName: '', productName: '', color: '', size: '', sellingPrice: 1, barcode: '000000000001' };

/** Raises when a changed calibration would print no label. One that stays as it was never holds up another change. */
export function tryChangedCalibrations(printer: PrinterRow, before?: PrinterRow): void {
  const calibrations = parseProfileCalibrations(printer);
  for (const profile of LABEL_PROFILES.filter((code) => calibrations[code]).map(profileRow)) {
    const settings = printSettings(profile, printer);
    // Compares the resolved settings, not the stored text. A new value on the printer itself
    // counts as a change as well, if the calibration leaves that value to the printer.
    if (!before || !isDeepStrictEqual(settings, printSettings(profile, before))) {
      tryRow(settings);
    }
  }
}

function tryRow(settings: PrintSettings): void {
  const generator = new ZplLabelGeneratorService();
  // Errors raised by the geometry keep their own message; the two below cover what it lets
  // through.
  const geometry = generator.geometry(settings);
  const areas = columnAreas(geometry);
  // Dots count from zero, so an area that starts exactly at the width or height is already
  // outside: on a label 96 dots high the last row is 95.
  if (areas.some(({ x, y }) => x >= geometry.mediaWidthDots || y >= geometry.labelHeightDots)) {
    throw new Error('These offsets move the print off the label. Make them smaller.');
  }
  const { profileCode } = settings;
  // One sample per column, so the row is generated at its full width.
  const row = areas.map(() => TRIAL_LABEL);
  try {
    generator.generate(row, settings, defaultLayout(profileCode), standardCalibration(profileCode).dpi);
  } catch (cause) {
    throw new Error('These settings leave no room for a barcode. Check the media width and the DPI.', { cause });
  }
}
