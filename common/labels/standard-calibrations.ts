import type { LabelProfileCode } from './label-profiles.ts';
import type { ProfileCalibration } from './printer-records.ts';

const ROLLS = {
  APPAREL_35X22: { paperWidth: 35, paperHeight: 22, mediaWidthMm: 109, columnCount: 3, horizontalGapMm: 2 },
  ACCESSORIES_60X12: { paperWidth: 60, paperHeight: 12, mediaWidthMm: 60, columnCount: 1, horizontalGapMm: 0 },
};

const GAP_MM = 2;

/** The settings that suit the usual roll of a label stock; a calibration is reset to these. */
export function standardCalibration(profileCode: LabelProfileCode): Required<ProfileCalibration> {
  const roll = ROLLS[profileCode];
  return {
    ...roll,
    dpi: 203,
    printSpeed: 3,
    darkness: 15,
    mediaTracking: 'GAP',
    columnPitchMm: roll.paperWidth + roll.horizontalGapMm,
    gapMm: GAP_MM,
    verticalGapMm: GAP_MM,
    rowFeedMm: roll.paperHeight + GAP_MM,
    boundaryToleranceDots: 2,
    leftOffsetMm: 0,
    topOffsetMm: 0,
    columnOffsets: Array.from({ length: roll.columnCount }, () => ({ xMm: 0, yMm: 0 })),
  };
}
