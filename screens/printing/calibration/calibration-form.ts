import type { LabelProfileCode } from '#common/labels/label-profiles';
import { MAX_OFFSET_DOTS, MILLIMETRES_PER_INCH, mmToDots } from '#common/labels/printer-dots';
import type { MediaTracking, PrinterInput, PrinterRow, ProfileCalibration } from '#common/labels/printer-records';
import { standardCalibration } from '#common/labels/standard-calibrations';
import { clamp, isRecord, parseJson } from '#common/plain-values';
import { APPAREL, printerInputOf } from '../context/label-rows';
import type { PreviewPrinter } from '../preview/label-geometry';

export type OffsetMember = 'leftOffsetMm' | 'topOffsetMm';

const DEFAULT_DPI = 203;
const DEFAULT_GAP_MM = 2;

/** A printer's form, showing its calibration for one label stock. */
export function formOf(printer: PrinterRow, profile: LabelProfileCode): PrinterInput {
  return showingProfile(
    { ...printerInputOf(printer), profileCalibrations: storedCalibrations(printer) },
    printer,
    profile,
  );
}

function storedCalibrations(printer: PrinterRow): PrinterInput['profileCalibrations'] {
  const stored = parseJson(printer.profile_calibrations_json);
  return isRecord(stored) ? stored : {};
}

/** A stock that was never calibrated starts from the standard roll and the printer's own resolution and quality. */
export function showingProfile(form: PrinterInput, printer: PrinterRow, profile: LabelProfileCode): PrinterInput {
  const { darkness, printSpeed, mediaTracking } = printerInputOf(printer);
  const uncalibrated = { ...standardCalibration(profile), dpi: form.dpi, darkness, printSpeed, mediaTracking };
  // A stock's labels have one size, whatever an earlier version let the user enter.
  const { paperWidth, paperHeight } = uncalibrated;
  return withCalibration(form, { ...(form.profileCalibrations?.[profile] ?? uncalibrated), paperWidth, paperHeight });
}

export function withCalibration(form: PrinterInput, calibration: ProfileCalibration): PrinterInput {
  const applied = { ...form, ...calibration, columnOffsets: calibration.columnOffsets ?? [] };
  const mediaTracking = trackingOf(applied);
  return {
    ...applied,
    mediaTracking,
    rowFeedMm: mediaTracking === 'CONTINUOUS' ? applied.rowFeedMm : gapFeed(applied),
  };
}

/**
 * Files what the form shows as the calibration of a label stock. A printer has only one resolution, so one that was
 * changed there holds for the other stocks too.
 */
export function withCapturedProfile(form: PrinterInput, printer: PrinterRow, profile: LabelProfileCode): PrinterInput {
  const captured = capture(form);
  const { dpi, rowFeedMm } = captured;
  const filed = form.profileCalibrations ?? {};
  const isNewResolution = dpi !== (filed[profile]?.dpi ?? printer.dpi);
  const others = Object.entries(filed).map(([stock, calibration]) => [
    stock,
    isNewResolution && calibration ? { ...calibration, dpi } : calibration,
  ]);
  return { ...form, rowFeedMm, profileCalibrations: { ...Object.fromEntries(others), [profile]: captured } };
}

/**
 * A save also writes the form into the printer's own values, by which apparel labels print until they have a
 * calibration. They are given one first, so that saving another stock does not change them.
 */
export function withApparelPreserved(form: PrinterInput, printer: PrinterRow): PrinterInput {
  const apparel = form.profileCalibrations?.[APPAREL] ?? capture({ ...printerInputOf(printer), dpi: form.dpi });
  return { ...form, profileCalibrations: { ...form.profileCalibrations, [APPAREL]: apparel } };
}

/**
 * The stocks' calibrations after the printer's own values were changed. Printing prefers a calibration, so the change
 * is made there too; what was not changed stays each stock's own.
 */
export function calibrationsAfter(changed: PrinterInput, printer: PrinterRow): PrinterInput['profileCalibrations'] {
  const { dpi, darkness, printSpeed, mediaTracking } = changed;
  const before = printerInputOf(printer);
  const follow = (calibration: ProfileCalibration): ProfileCalibration => ({
    ...calibration,
    ...(dpi !== before.dpi && { dpi }),
    ...(darkness !== before.darkness && { darkness }),
    ...(printSpeed !== before.printSpeed && { printSpeed }),
    // Only continuous media has a row feed of its own.
    ...(mediaTracking !== before.mediaTracking && {
      mediaTracking,
      rowFeedMm: mediaTracking === 'CONTINUOUS' ? calibration.rowFeedMm : undefined,
    }),
  });
  const stored = storedCalibrations(printer) ?? {};
  return Object.fromEntries(
    Object.entries(stored).map(([profile, calibration]) => [profile, calibration && follow(calibration)]),
  );
}

/** Only continuous media has a row feed of its own; any other advances by the label and its gap. */
export function shownRowFeed(form: PrinterInput): number | undefined {
  return form.mediaTracking === 'CONTINUOUS' ? form.rowFeedMm : Number(gapFeed(form).toFixed(3));
}

export function offsetInDots(form: PrinterInput, member: OffsetMember): number {
  return mmToDots(form[member] ?? 0, form.dpi || DEFAULT_DPI);
}

export function offsetInMillimetres(form: PrinterInput, dots: number): number {
  const held = clamp(dots, -MAX_OFFSET_DOTS, MAX_OFFSET_DOTS);
  return Number(((held * MILLIMETRES_PER_INCH) / (form.dpi || DEFAULT_DPI)).toFixed(3));
}

export function previewPrinterOf(form: PrinterInput): PreviewPrinter {
  const calibration = capture(form);
  return {
    media_width_mm: calibration.mediaWidthMm,
    column_count: calibration.columnCount,
    column_pitch_mm: calibration.columnPitchMm,
    row_feed_mm: calibration.rowFeedMm,
    left_offset_mm: calibration.leftOffsetMm,
    top_offset_mm: calibration.topOffsetMm,
    column_offsets_json: JSON.stringify(calibration.columnOffsets),
  };
}

function capture(form: PrinterInput): ProfileCalibration {
  const { paperWidth, paperHeight, dpi } = form;
  const mediaTracking = trackingOf(form);
  return {
    paperWidth,
    paperHeight,
    dpi,
    printSpeed: form.printSpeed ?? 3,
    darkness: form.darkness ?? 15,
    mediaTracking,
    mediaWidthMm: form.mediaWidthMm ?? paperWidth,
    columnCount: form.columnCount ?? 1,
    columnPitchMm: form.columnPitchMm ?? paperWidth,
    gapMm: form.gapMm ?? DEFAULT_GAP_MM,
    horizontalGapMm: form.horizontalGapMm ?? 0,
    verticalGapMm: verticalGap(form),
    rowFeedMm: mediaTracking === 'CONTINUOUS' ? Math.max(paperHeight, form.rowFeedMm ?? 0) : gapFeed(form),
    boundaryToleranceDots: form.boundaryToleranceDots ?? 2,
    leftOffsetMm: form.leftOffsetMm ?? 0,
    topOffsetMm: form.topOffsetMm ?? 0,
    columnOffsets: form.columnOffsets ?? [],
  };
}

function trackingOf({ mediaTracking }: ProfileCalibration): MediaTracking {
  if (mediaTracking === 'CONTINUOUS') {
    return mediaTracking;
  }
  return mediaTracking === 'NOTCH' || mediaTracking === 'MARK' ? 'NOTCH' : 'GAP';
}

function verticalGap(form: PrinterInput): number {
  return Math.max(0, form.verticalGapMm ?? DEFAULT_GAP_MM);
}

function gapFeed(form: PrinterInput): number {
  return form.paperHeight + verticalGap(form);
}
