/*
 * Builds a complete calibration from a stock's label size and column count, with fixed values for
 * the rest.
 */
import { LABEL_STOCKS, type LabelProfileCode } from './label-profiles.ts';
import type { ProfileCalibration } from './printer-records.ts';

const GAP_MM = 2;

/** The settings that suit the usual roll of a label stock; a calibration is reset to these. */
export function standardCalibration(profileCode: LabelProfileCode): Required<ProfileCalibration> {
  const { width, height, columnCount } = LABEL_STOCKS[profileCode];
  const horizontalGapMm = columnCount > 1 ? GAP_MM : 0;
  // The pitch includes the gap to the next column, so the media width takes one gap off again: two
  // 50 mm columns give 2 × 52 − 2 = 102 mm.
  const columnPitchMm = width + horizontalGapMm;
  return {
    paperWidth: width,
    paperHeight: height,
    mediaWidthMm: columnCount * columnPitchMm - horizontalGapMm,
    columnCount,
    columnPitchMm,
    horizontalGapMm,
    dpi: 203,
    printSpeed: 3,
    darkness: 15,
    mediaTracking: 'GAP',
    gapMm: GAP_MM,
    verticalGapMm: GAP_MM,
    rowFeedMm: height + GAP_MM,
    boundaryToleranceDots: 2,
    leftOffsetMm: 0,
    topOffsetMm: 0,
    columnOffsets: Array.from({ length: columnCount }, () => ({ xMm: 0, yMm: 0 })),
  };
}
