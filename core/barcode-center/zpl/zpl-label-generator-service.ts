/*
 * Produces the ZPL for label rows, for a calibration grid and for a feed test. All three first
 * derive the geometry, which throws on unusable settings, and then let wrap put the frame around
 * each row. For real labels, generate validates the layout, splits the data into rows and has each
 * column drawn as marks that become commands. No state is kept between calls.
 */
import { defaultLayout } from '#common/labels/built-in-layouts';
import { type FieldBox, validateLayout } from '#common/labels/field-box';
import { drawField, heldOnMedia } from '#common/labels/field-marks';
import type { LabelData } from '#common/labels/label-data';
import { type LabelField, type LabelLayout, printedFields } from '#common/labels/layout';
import { mmToDots } from '#common/labels/printer-dots';
import { slices } from '../slices.ts';
import { wrap } from './format-frame.ts';
import { columnAreas, type LabelArea, type LabelGeometry, labelGeometry } from './label-geometry.ts';
import { markCommand } from './mark-commands.ts';
import type { PrintSettings } from './print-settings.ts';

/**
 * For the grid and the feed test labelCount is the number of columns, since they fill exactly one
 * row.
 */
export interface GeneratedLabels {
  zpl: string;
  geometry: LabelGeometry;
  labelCount: number;
  rowCount: number;
}

/** Writes ZPL II. The printer advances the roll a row at a time, so each row of labels is one format. */
export class ZplLabelGeneratorService {
  geometry(settings: PrintSettings): LabelGeometry {
    return labelGeometry(settings);
  }

  /** The layout is measured in dots of `layoutDpi`, and prints at the same size whatever the printer's resolution. */
  generate(
    labels: readonly LabelData[],
    settings: PrintSettings,
    layout: LabelLayout = defaultLayout(settings.profileCode),
    layoutDpi = settings.dpi,
  ): GeneratedLabels {
    if (labels.length === 0) {
      throw new Error('At least one label is required.');
    }
    const geometry = labelGeometry(settings);
    // The box check uses the label size in layout dots, because the fields are still unscaled at
    // this point.
    validateLayout(layout, {
      labelWidthDots: mmToDots(settings.labelWidthMm, layoutDpi),
      labelHeightDots: mmToDots(settings.labelHeightMm, layoutDpi),
    });

    const fields = printedFields(layout);
    const areas = columnAreas(geometry);
    const formats = slices(labels, settings.columnCount).map((row) => {
      // Runs over the columns, not the labels, so a short row passes undefined for the rest. A
      // layout made at 203 dpi and printed at 300 is scaled by about 1.48.
      const drawings = areas.map((area, column) => renderLabel(row[column], fields, area, settings.dpi / layoutDpi));
      return wrap(drawings.join(''), settings, geometry);
    });
    return { zpl: formats.join('\r\n'), geometry, labelCount: labels.length, rowCount: formats.length };
  }

  /** A frame around each label with its position, and a line at the right edge of the media. */
  calibrationGrid(settings: PrintSettings): GeneratedLabels {
    const geometry = labelGeometry(settings);
    const frames = columnAreas(geometry).map((area, column) => {
      // The frame is drawn with the clamped part, but the caption prints the position and width
      // from the area itself, so a negative offset stays readable.
      const { x, y, width, height } = partOnMedia(area);
      return (
        `^FO${x},${y}^GB${width},${height},2^FS` +
        `^FO${x + 8},${y + 8}^A0N,18,18^FDCOLUMN ${column + 1}^FS` +
        `^FO${x + 8},${y + 32}^A0N,14,14^FDX=${area.x} Y=${area.y} W=${area.width}^FS`
      );
    });
    const mediaEdge = `^FO${geometry.mediaWidthDots - 2},0^GB2,${geometry.rowFeedDots},2^FS`;
    return singleRow([...frames, mediaEdge], settings, geometry);
  }

  feedTest(settings: PrintSettings): GeneratedLabels {
    const geometry = labelGeometry(settings);
    const captions = columnAreas(geometry).map(({ x, y }, column) => {
      const caption = settings.columnCount > 1 ? `FEED TEST ${column + 1}` : 'FEED TEST';
      // Held at zero because a label shifted left or up by more than 8 dots would otherwise give a
      // negative origin.
      return `^FO${Math.max(0, x + 8)},${Math.max(0, y + 8)}^A0N,16,16^FD${caption}^FS`;
    });
    return singleRow(captions, settings, geometry);
  }
}

function singleRow(objects: string[], settings: PrintSettings, geometry: LabelGeometry): GeneratedLabels {
  return { zpl: wrap(objects.join(''), settings, geometry), geometry, labelCount: settings.columnCount, rowCount: 1 };
}

function partOnMedia({ x, y, width, height }: LabelArea): FieldBox {
  // A start of -20 takes 20 dots off the length, so 280 becomes 260. At least 2 remain, the
  // thickness of the frame's border.
  const remaining = (start: number, length: number) => Math.max(2, length + Math.min(0, start));
  return { x: Math.max(0, x), y: Math.max(0, y), width: remaining(x, width), height: remaining(y, height) };
}

/** The columns of a short last row have no label and stay blank. */
function renderLabel(data: LabelData | undefined, fields: LabelField[], area: LabelArea, scale: number): string {
  if (!data) {
    return '';
  }
  const surface = { ...area, scale };
  // The corner is settled once from all fields, so the marks of a label shift together and keep
  // their distances.
  const corner = heldOnMedia(area, fields, surface);
  const marks = fields.flatMap((field) => drawField(field, data, surface).marks);
  return marks.map((mark) => markCommand(mark, corner)).join('');
}
