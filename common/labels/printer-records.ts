import type { LabelProfileCode } from './label-profiles.ts';

export const PRINTER_USAGES = ['LABEL', 'RECEIPT', 'BOTH'] as const;
export type PrinterUsage = (typeof PRINTER_USAGES)[number];

/** "MARK" (black mark) prints as "NOTCH". */
export type MediaTracking = 'GAP' | 'NOTCH' | 'MARK' | 'CONTINUOUS';

/** A fine shift of one column of labels. */
export interface ColumnOffset {
  xMm: number;
  yMm: number;
}

/** A printer's settings for one label stock. Whatever is absent falls back to the printer's own values. */
export interface ProfileCalibration {
  paperWidth?: number;
  paperHeight?: number;
  dpi?: number;
  printSpeed?: number;
  darkness?: number;
  mediaTracking?: MediaTracking;
  mediaWidthMm?: number;
  columnCount?: number;
  columnPitchMm?: number;
  gapMm?: number;
  horizontalGapMm?: number;
  verticalGapMm?: number;
  rowFeedMm?: number;
  boundaryToleranceDots?: number;
  leftOffsetMm?: number;
  topOffsetMm?: number;
  columnOffsets?: ColumnOffset[];
}

export interface PrinterInput extends ProfileCalibration {
  /** The printer's name in Windows. */
  printerName: string;
  printerType: string;
  printerUsage?: PrinterUsage;
  connectionType: string;
  paperWidth: number;
  paperHeight: number;
  dpi: number;
  compatibleProfiles: LabelProfileCode[];
  isDefault?: boolean;
  isActive?: boolean;
  profileCalibrations?: Partial<Record<LabelProfileCode, ProfileCalibration | null>>;
}

export interface PrinterRow {
  id: string;
  printer_name: string;
  printer_type: string;
  printer_usage: PrinterUsage;
  connection_type: string;
  paper_width: number;
  paper_height: number;
  dpi: number;
  is_default: number;
  is_active: number;
  /** JSON list of label profile codes. */
  compatible_profiles: string;
  print_speed: number;
  darkness: number;
  media_tracking: string;
  media_width_mm: number | null;
  column_count: number;
  column_pitch_mm: number | null;
  gap_mm: number;
  horizontal_gap_mm: number;
  vertical_gap_mm: number;
  row_feed_mm: number | null;
  boundary_tolerance_dots: number;
  left_offset_mm: number;
  top_offset_mm: number;
  column_offsets_json: string;
  profile_calibrations_json: string;
}

/** The answer of a label send, a test print or a status read. A printer that fails answers `success` false. */
export interface PrinterResult {
  success: boolean;
  code: string;
  message: string;
  requestedCopies: number;
  printedCopies: number;
  errors: string[];
  spoolerJobId?: number;
}

export type LabelTestMode = 'CALIBRATE_MEDIA' | 'FEED_TEST' | 'GRID' | 'SINGLE' | 'ROW' | 'TEN_ROWS';
