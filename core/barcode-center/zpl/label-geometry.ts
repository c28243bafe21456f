/*
 * Turns the millimetres of the print settings into whole printer dots and refuses rows that can't
 * be printed as asked. labelGeometry checks the raw lengths, converts them, tests the converted
 * row against the media, and then logs what will be clipped; the order matters because each step
 * relies on the one before. Failures throw, whereas clipping within the tolerance only warns.
 * columnAreas then turns the result into one printing area for each column.
 */
import { printableWidth, type PrintableWidth } from '#common/labels/printable-width';
import { MAX_OFFSET_DOTS, mmToDots } from '#common/labels/printer-dots';
import type { ColumnOffset } from '#common/labels/printer-records';
import { isCount } from '#common/plain-values';
import { log } from '#core/logging/log';
import type { PrintSettings } from './print-settings.ts';

/** The print settings in printer dots. */
export interface LabelGeometry {
  dpi: number;
  mediaWidthDots: number;
  labelWidthDots: number;
  labelHeightDots: number;
  rowFeedDots: number;
  columnPitchDots: number;
  leftOffsetDots: number;
  topOffsetDots: number;
  columnOrigins: number[];
  columnTopOffsets: number[];
  /** How much of each column's label lies on the media. */
  columnPrintableWidths: number[];
  /**
   * Where the last label ends on the roll, before it is cut to the media. It leaves out the global
   * left offset.
   */
  originalRightmostBoundary: number;
  boundaryOverflowDots: number;
  rightmostBoundary: number;
}

/** The corner of one label on the row, and the part of the label that can be printed. */
export interface LabelArea extends PrintableWidth {
  /**
   * May be negative when an offset moves the label left of the media, so whoever writes a ZPL
   * origin from it has to hold it at zero.
   */
  x: number;
  y: number;
  height: number;
}

const LENGTHS = ['mediaWidthMm', 'labelWidthMm', 'labelHeightMm', 'columnPitchMm', 'rowFeedMm'] as const;

export function labelGeometry(settings: PrintSettings): LabelGeometry {
  assertUsableLengths(settings);
  const geometry = convertToDots(settings);
  assertRowFitsMedia(geometry, settings);
  warnAboutClipping(geometry, settings);
  return geometry;
}

export function columnAreas(geometry: LabelGeometry): LabelArea[] {
  const { labelWidthDots, labelHeightDots: height } = geometry;
  return geometry.columnOrigins.map((x, column) => ({
    x,
    y: geometry.columnTopOffsets[column] ?? 0,
    height,
    ...printableWidth(labelWidthDots, geometry.columnPrintableWidths[column] ?? 0),
  }));
}

function assertUsableLengths(settings: PrintSettings): void {
  // All bad lengths are gathered before throwing, so one message names every setting to correct.
  // NaN and infinity fail as well as zero. The pitch must be positive even for a single column,
  // which doesn't use it.
  const problems = LENGTHS.filter((name) => !(Number.isFinite(settings[name]) && settings[name] > 0)).map(
    (name) => `${name} must be greater than zero.`,
  );
  if (!isCount(settings.columnCount)) {
    problems.push('columnCount must be a positive whole number.');
  }
  if (problems.length > 0) {
    throw new Error(problems.join(' '));
  }
}

/** Exactly one offset for each column; a missing one is no shift. */
export function checkedColumnOffsets(offsets: readonly ColumnOffset[], columnCount: number): ColumnOffset[] {
  return Array.from({ length: columnCount }, (_, column) => {
    // Offsets beyond the column count are dropped, and an empty list gives zero shifts throughout.
    const { xMm, yMm } = offsets[column] ?? { xMm: 0, yMm: 0 };
    if (!Number.isFinite(xMm) || !Number.isFinite(yMm)) {
      throw new Error('Column offsets must be valid numbers.');
    }
    return { xMm, yMm };
  });
}

function convertToDots(settings: PrintSettings): LabelGeometry {
  const dots = (millimetres: number) => mmToDots(millimetres, settings.dpi);
  const mediaWidthDots = dots(settings.mediaWidthMm);
  const labelWidthDots = dots(settings.labelWidthMm);
  // A single column has no neighbour, so its pitch is the label width. A pitch of 37 mm left over
  // from another roll then can't fail the spacing check of a 60 mm label.
  const columnPitchDots = settings.columnCount === 1 ? labelWidthDots : dots(settings.columnPitchMm);
  const leftOffsetDots = dots(settings.leftOffsetMm);
  const topOffsetDots = dots(settings.topOffsetMm);

  // The global offsets correct where the printer starts. They move the print, not the labels on the roll.
  const offsets = checkedColumnOffsets(settings.columnOffsets, settings.columnCount);
  // Edges are rounded dots times the column number. At 203 dpi a pitch of 37 mm is 296 dots, so
  // three columns start at 0, 296 and 592.
  const edgesOnRoll = offsets.map((offset, column) => column * columnPitchDots + dots(offset.xMm));
  // With labels 280 dots wide the third ends at 592 + 280 = 872. On media of 871 dots that is an
  // overflow of 1, and the printable width of that column is 279.
  const originalRightmostBoundary = (edgesOnRoll.at(-1) ?? 0) + labelWidthDots;

  return {
    dpi: settings.dpi,
    mediaWidthDots,
    labelWidthDots,
    labelHeightDots: dots(settings.labelHeightMm),
    rowFeedDots: dots(settings.rowFeedMm),
    columnPitchDots,
    leftOffsetDots,
    topOffsetDots,
    columnOrigins: edgesOnRoll.map((edge) => leftOffsetDots + edge),
    columnTopOffsets: offsets.map((offset) => topOffsetDots + dots(offset.yMm)),
    columnPrintableWidths: edgesOnRoll.map((edge) => Math.max(0, Math.min(labelWidthDots, mediaWidthDots - edge))),
    originalRightmostBoundary,
    boundaryOverflowDots: Math.max(0, originalRightmostBoundary - mediaWidthDots),
    rightmostBoundary: Math.min(originalRightmostBoundary, mediaWidthDots),
  };
}

function assertRowFitsMedia(geometry: LabelGeometry, { boundaryToleranceDots: tolerance }: PrintSettings): void {
  // Tested in dots after rounding: at 203 dpi 25 mm gives 200 and passes, 25.5 mm gives 204 and is
  // refused.
  if (![geometry.leftOffsetDots, geometry.topOffsetDots].every((offset) => Math.abs(offset) <= MAX_OFFSET_DOTS)) {
    throw new Error('Printer calibration offsets must be between -200 and +200 dots.');
  }
  if (geometry.columnPitchDots < geometry.labelWidthDots) {
    throw new Error(
      'Column spacing is too small for this label size. ' +
        `Label width: ${geometry.labelWidthDots} dots. Column pitch: ${geometry.columnPitchDots} dots.`,
    );
  }
  // The tolerance is checked before it is compared, since no overflow is greater than NaN and the
  // comparison below would let such a row through.
  assertBoundaryTolerance(tolerance);
  if (geometry.boundaryOverflowDots > tolerance) {
    throw new Error(
      `Calibration error: rightmost label boundary ${geometry.originalRightmostBoundary} exceeds printable width ` +
        `${geometry.mediaWidthDots} by ${geometry.boundaryOverflowDots} dots; configured tolerance is ${tolerance} dots.`,
    );
  }
}

export function assertBoundaryTolerance(dots: number): void {
  if (!Number.isInteger(dots) || dots < 0) {
    throw new Error('Boundary tolerance must be a non-negative whole number of dots.');
  }
}

function warnAboutClipping(geometry: LabelGeometry, settings: PrintSettings): void {
  if (geometry.boundaryOverflowDots > 0) {
    log.warn('[BarcodeCenter][Geometry] Boundary clamped', {
      originalBoundary: geometry.originalRightmostBoundary,
      printableWidth: geometry.mediaWidthDots,
      difference: geometry.boundaryOverflowDots,
      adjustedBoundary: geometry.rightmostBoundary,
      tolerance: settings.boundaryToleranceDots,
    });
  }
  const { columnTopOffsets, labelHeightDots, rowFeedDots } = geometry;
  // A label of 176 dots on a row feed of 192 leaves 16 dots of play, so a top offset of 17 warns,
  // as does a negative one. Printing goes on either way.
  if (columnTopOffsets.some((top) => top < 0 || top + labelHeightDots > rowFeedDots)) {
    log.warn('[BarcodeCenter][Geometry] Top offset moves rendered content outside the physical row.', {
      columnTopOffsets,
      labelHeightDots,
      rowFeedDots,
    });
  }
}
