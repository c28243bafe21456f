import { defaultLayout } from '#common/labels/built-in-layouts';
import { resolveFinalLabelFieldRect, validateLayout } from '#common/labels/field-box';
import type { LabelData } from '#common/labels/label-data';
import { type LabelField, type LabelLayout, printedFields } from '#common/labels/layout';
import { slices } from '../slices.ts';
import { renderBarcodeField } from './barcode-fields.ts';
import { wrap } from './format-frame.ts';
import { columnAreas, type LabelArea, type LabelGeometry, labelGeometry } from './label-geometry.ts';
import type { PrintSettings } from './print-settings.ts';
import { renderPriceField, renderTextField } from './text-fields.ts';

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

  generate(
    labels: readonly LabelData[],
    settings: PrintSettings,
    layout: LabelLayout = defaultLayout(settings.profileCode),
  ): GeneratedLabels {
    if (labels.length === 0) {
      throw new Error('At least one label is required.');
    }
    const geometry = labelGeometry(settings);
    validateLayout(layout, geometry);

    const fields = printedFields(layout);
    const areas = columnAreas(geometry);
    const formats = slices(labels, settings.columnCount).map((row) => {
      const drawings = areas.map((area, column) => renderLabel(row[column], fields, area));
      return wrap(drawings.join(''), settings, geometry);
    });
    return { zpl: formats.join('\r\n'), geometry, labelCount: labels.length, rowCount: formats.length };
  }

  /** A frame around each label with its position, and a line at the right edge of the media. */
  calibrationGrid(settings: PrintSettings): GeneratedLabels {
    const geometry = labelGeometry(settings);
    const frames = columnAreas(geometry).map(
      ({ x, y, width, height }, column) =>
        `^FO${x},${y}^GB${width},${height},2^FS` +
        `^FO${x + 8},${y + 8}^A0N,18,18^FDCOLUMN ${column + 1}^FS` +
        `^FO${x + 8},${y + 32}^A0N,14,14^FDX=${x} Y=${y} W=${width}^FS`,
    );
    const mediaEdge = `^FO${geometry.mediaWidthDots - 2},0^GB2,${geometry.rowFeedDots},2^FS`;
    return singleRow([...frames, mediaEdge], settings, geometry);
  }

  feedTest(settings: PrintSettings): GeneratedLabels {
    const geometry = labelGeometry(settings);
    const captions = columnAreas(geometry).map(({ x, y }, column) => {
      const caption = settings.columnCount > 1 ? `FEED TEST ${column + 1}` : 'FEED TEST';
      return `^FO${x + 8},${y + 8}^A0N,16,16^FD${caption}^FS`;
    });
    return singleRow(captions, settings, geometry);
  }
}

function singleRow(objects: string[], settings: PrintSettings, geometry: LabelGeometry): GeneratedLabels {
  return { zpl: wrap(objects.join(''), settings, geometry), geometry, labelCount: settings.columnCount, rowCount: 1 };
}

/** The columns of a short last row have no label and stay blank. */
function renderLabel(data: LabelData | undefined, fields: LabelField[], area: LabelArea): string {
  return data ? fields.map((field) => renderField(field, data, area)).join('') : '';
}

function renderField(field: LabelField, data: LabelData, area: LabelArea): string {
  const { x, y, width, height } = resolveFinalLabelFieldRect(field, area.width, area.height);
  const box = { x: area.x + x, y: area.y + y, width, height };
  switch (field.key) {
    case 'barcode':
      return renderBarcodeField(field, data.barcode, box);
    case 'sellingPrice':
    case 'mrp':
      return renderPriceField(field, data, box);
    default:
      return renderTextField(field, data, box);
  }
}
