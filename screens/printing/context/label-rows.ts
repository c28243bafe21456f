/*
 * Turns stored printer and template rows into values that the printing screens can work with.
 * Doubtful content is replaced by a fallback instead of raising an error: an unknown profile, a
 * malformed offset or an unknown media tracking each has one. The functions hold no state and
 * leave their rows unchanged.
 */
import { LABEL_PROFILES, type LabelProfileCode } from '#common/labels/label-profiles';
import type { ColumnOffset, MediaTracking, PrinterInput, PrinterRow } from '#common/labels/printer-records';
import type { ListedLabelTemplate } from '#common/labels/template-records';
import { finiteNumber, isOneOf, isRecord, parseJson } from '#common/plain-values';

export const APPAREL = 'APPAREL_35X22';

/** Apparel stands in while no template is chosen. */
export function profileOf(template: Pick<ListedLabelTemplate, 'label_profile'> | null | undefined): LabelProfileCode {
  // A template with an unknown profile is treated like a missing template.
  return isOneOf(LABEL_PROFILES, template?.label_profile) ? template.label_profile : APPAREL;
}

export function isActiveLabelPrinter(printer: PrinterRow): boolean {
  // Only 'RECEIPT' is shut out, so an active row with another usage, or with none, counts as a
  // label printer.
  return Boolean(printer.is_active) && printer.printer_usage !== 'RECEIPT';
}

/** Null when the text is not a list. */
export function readColumnOffsets(text: string | undefined): ColumnOffset[] | null {
  const stored = parseJson(text);
  if (!Array.isArray(stored)) {
    return null;
  }
  // A malformed entry becomes an empty record instead of being dropped, because an offset belongs
  // to a column by its position. In `[5, {"xMm": 1, "yMm": 2}]` the second offset stays at index
  // 1.
  return stored
    .map((offset) => (isRecord(offset) ? offset : {}))
    .map((offset) => ({ xMm: finiteNumber(offset['xMm']), yMm: finiteNumber(offset['yMm']) }));
}

/** The input that stores a printer as it is, suited to both label stocks. Usage and calibrations are left out. */
export function printerInputOf(row: PrinterRow): PrinterInput {
  // 'GAP' is missing here because it is the fallback below: a stored 'GAP' and an unknown value
  // both end as 'GAP'.
  const trackings: MediaTracking[] = ['NOTCH', 'MARK', 'CONTINUOUS'];
  return {
    printerName: row.printer_name,
    printerType: row.printer_type,
    connectionType: row.connection_type,
    compatibleProfiles: [...LABEL_PROFILES],
    isDefault: Boolean(row.is_default),
    isActive: Boolean(row.is_active),
    paperWidth: row.paper_width,
    paperHeight: row.paper_height,
    dpi: row.dpi,
    printSpeed: row.print_speed,
    darkness: row.darkness,
    mediaTracking: isOneOf(trackings, row.media_tracking) ? row.media_tracking : 'GAP',
    mediaWidthMm: row.media_width_mm ?? undefined,
    columnCount: row.column_count,
    columnPitchMm: row.column_pitch_mm ?? undefined,
    gapMm: row.gap_mm,
    horizontalGapMm: row.horizontal_gap_mm,
    verticalGapMm: row.vertical_gap_mm,
    rowFeedMm: row.row_feed_mm ?? undefined,
    boundaryToleranceDots: row.boundary_tolerance_dots,
    leftOffsetMm: row.left_offset_mm,
    topOffsetMm: row.top_offset_mm,
    columnOffsets: readColumnOffsets(row.column_offsets_json) ?? undefined,
  };
}
