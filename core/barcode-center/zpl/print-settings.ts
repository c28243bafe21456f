import type { LabelProfileCode } from '#common/labels/label-profiles';
import type { ColumnOffset } from '#common/labels/printer-records';

/** Everything that one label print needs to know about the printer and its roll. */
export interface PrintSettings {
  profileCode: LabelProfileCode;
  dpi: number;
  speed: number;
  darkness: number;
  mediaTracking: 'GAP' | 'NOTCH' | 'CONTINUOUS';
  mediaWidthMm: number;
  labelWidthMm: number;
  labelHeightMm: number;
  columnCount: number;
  /** From the left edge of one column to the left edge of the next. */
  columnPitchMm: number;
  /** From one row of labels to the next. */
  rowFeedMm: number;
  horizontalGapMm: number;
  verticalGapMm: number;
  leftOffsetMm: number;
  topOffsetMm: number;
  columnOffsets: ColumnOffset[];
  /** How far the rightmost label may reach past the media. */
  boundaryToleranceDots: number;
}
