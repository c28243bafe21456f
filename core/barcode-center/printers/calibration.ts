/*
 * Works out the values a label is printed with, from a printer row and the label stock. The
 * printer row holds general values plus a JSON text of calibrations per stock, and a value in the
 * stock's calibration wins over the general one. Roll width, columns and offsets are resolved
 * first, because the column count decides the pitch. Stored values are treated as unknown and
 * converted on the way, so callers get numbers and a known tracking mode.
 */
import { isSingleLabel } from '#common/labels/label-profiles';
import type { ColumnOffset, PrinterRow, ProfileCalibration } from '#common/labels/printer-records';
import { finiteNumber, isRecord, listOrEmpty, parseJson } from '#common/plain-values';
import type { PrintSettings } from '../zpl/print-settings.ts';
import type { LabelProfileRow } from './label-profiles.ts';

/**
 * The values come out of JSON, so their types are not relied on; each reader converts what it
 * takes.
 */
type StoredCalibration = Partial<Record<keyof ProfileCalibration, unknown>>;

/** The stored calibrations by label profile code; unreadable text counts as none. */
export function parseProfileCalibrations(printer: PrinterRow | undefined): Record<string, unknown> {
  const calibrations = parseJson(printer?.profile_calibrations_json);
  return isRecord(calibrations) ? calibrations : {};
}

/**
 * Each value comes from the printer's calibration for this stock, else from the printer itself. The printer's own
 * pitch and row feed only serve the screens' previews; printing derives both from the label's size and the gaps.
 */
export function printSettings(profile: LabelProfileRow, printer: PrinterRow): PrintSettings {
  const stored = parseProfileCalibrations(printer)[profile.code];
  const calibration: StoredCalibration = isRecord(stored) ? stored : {};
  // Here and below, ?? passes over null and undefined alone, so a stored 0 stays in force and does
  // not fall back to the printer.
  const mediaTracking = readTracking(calibration.mediaTracking ?? printer.media_tracking);
  const verticalGapMm = Number(calibration.verticalGapMm ?? printer.vertical_gap_mm);
  const horizontalGapMm = Number(calibration.horizontalGapMm ?? printer.horizontal_gap_mm);
  const roll = rollOf(profile, printer, calibration);

  // A negative gap counts as none: a height of 22 mm with a gap of 2 feeds 24, with a gap of -1 it
  // feeds 22.
  const gapFeed = profile.height_mm + Math.max(0, verticalGapMm);
  // Continuous media may feed further than the label but not less: at a height of 22 mm a stored
  // feed of 30 stays 30, while 20 becomes 22. For other media the stored feed is ignored.
  const continuousFeed = Math.max(profile.height_mm, finiteNumber(calibration.rowFeedMm ?? gapFeed));
  // Without a calibrated pitch, a label 35 mm wide with a gap of 2 gives 37. A roll of one column
  // takes the plain label width instead, see below.
  const pitch = Number(calibration.columnPitchMm ?? profile.width_mm + Math.max(0, horizontalGapMm));

  return {
    ...roll,
    profileCode: profile.code,
    labelWidthMm: profile.width_mm,
    labelHeightMm: profile.height_mm,
    dpi: Number(calibration.dpi ?? printer.dpi),
    speed: finiteNumber(calibration.printSpeed ?? printer.print_speed, 3),
    darkness: finiteNumber(calibration.darkness ?? printer.darkness, 15),
    mediaTracking,
    verticalGapMm,
    horizontalGapMm,
    rowFeedMm: mediaTracking === 'CONTINUOUS' ? continuousFeed : gapFeed,
    columnPitchMm: roll.columnCount === 1 ? profile.width_mm : pitch,
    leftOffsetMm: Number(calibration.leftOffsetMm ?? printer.left_offset_mm),
    topOffsetMm: Number(calibration.topOffsetMm ?? printer.top_offset_mm),
    boundaryToleranceDots: Number(calibration.boundaryToleranceDots ?? printer.boundary_tolerance_dots),
  };
}

/** The printer's own width, columns and offsets describe a roll of several columns; a single label takes none. */
function rollOf(profile: LabelProfileRow, printer: PrinterRow, calibration: StoredCalibration) {
  // This decides only what is inherited. The stock's own calibration may still set another width,
  // column count or sideways offset for a single label.
  const isSingle = isSingleLabel(profile.code);
  const inherited = isSingle
    ? { width: profile.width_mm, columns: 1, offsets: [] }
    : {
        width: printer.media_width_mm ?? printer.paper_width,
        columns: printer.column_count,
        offsets: parseJson(printer.column_offsets_json),
      };

  const columnCount = Number(calibration.columnCount ?? inherited.columns);
  const offsets = listOrEmpty(Array.isArray(calibration.columnOffsets) ? calibration.columnOffsets : inherited.offsets);
  // Gives exactly one offset per column: with three columns and one stored offset, the second and
  // third get zero, and offsets beyond the count are dropped.
  const columnOffsets = Array.from({ length: columnCount }, (_, column) => readOffset(offsets[column]));
  // For a single label the vertical part of a column offset is set to zero and the sideways part
  // is kept.
  return {
    mediaWidthMm: Number(calibration.mediaWidthMm ?? inherited.width),
    columnCount,
    columnOffsets: isSingle ? columnOffsets.map(({ xMm }) => ({ xMm, yMm: 0 })) : columnOffsets,
  };
}

/**
 * A missing offset, or one that is no record, means no shift.
 */
function readOffset(stored: unknown): ColumnOffset {
  const offset = isRecord(stored) ? stored : {};
  return { xMm: Number(offset['xMm'] ?? 0), yMm: Number(offset['yMm'] ?? 0) };
}

/**
 * MARK is treated as NOTCH, and a missing or unknown value as GAP, so later code has three modes
 * to handle.
 */
function readTracking(stored: unknown): PrintSettings['mediaTracking'] {
  if (stored === 'CONTINUOUS') {
    return stored;
  }
  return stored === 'NOTCH' || stored === 'MARK' ? 'NOTCH' : 'GAP';
}
