/*
 * Builds trial labels and sends them straight to a printer, either from a design still being
 * edited or from a stored template. Both routes settle the printer, the stock profile and the
 * layout before the generator makes ZPL, and the adapter then receives the finished text with a
 * label count. For a stored template the mode chooses between sample labels, a feed test, a grid
 * and a media measurement. As the public methods are async, a refusal reaches the caller as a
 * rejected promise.
 */
import type { LabelData } from '#common/labels/label-data';
import { type LabelLayout, printedFields } from '#common/labels/layout';
import { parseLayout } from '#common/labels/parse-layout';
import type { PrinterResult, PrinterRow } from '#common/labels/printer-records';
import type { LabelTemplateInput } from '#common/labels/template-records';
import type { ShopProfile } from '#common/shop-profile';
import { log } from '#core/logging/log';
import { shopName } from '../jobs/label-data.ts';
import { requireTemplateOfProfile } from '../templates/template-choice.ts';
import { validateTemplate } from '../templates/template-validation.ts';
import type { PrintSettings } from '../zpl/print-settings.ts';
import { type GeneratedLabels, ZplLabelGeneratorService } from '../zpl/zpl-label-generator-service.ts';
import { printSettings } from './calibration.ts';
import { requireDefaultPrinter } from './default-printers.ts';
import { profileRow } from './label-profiles.ts';
import { requireActivePrinter } from './printer-profiles.ts';
import { DESIGNER_SAMPLE, getLabelTestPrintData, type LabelTestPrintData } from './sample-label.ts';
import type { WindowsPrinterAdapter } from './windows-printer-adapter.ts';

const PRINTER_RESOLUTIONS = [203, 300, 600];
const MEASURE_MEDIA = '~JC';

const CALIBRATION_SAMPLE = {
  productName: 'MILITARY PANT',
  color: 'GREEN',
  size: 'XL',
  variant: 'GREEN XL',
  sellingPrice: 569,
};

/** Test prints go to the printer at once: no job, no status read, no history. */
export class TestPrints {
  private readonly generator = new ZplLabelGeneratorService();
  private readonly adapter: WindowsPrinterAdapter;

  constructor(adapter: WindowsPrinterAdapter) {
    this.adapter = adapter;
  }

  /** One sample label of a design that need not be saved yet. */
  async testDesignerLabel(design: LabelTemplateInput, shop?: ShopProfile | null): Promise<PrinterResult> {
    validateTemplate(design);
    if (!PRINTER_RESOLUTIONS.includes(design.dpi)) {
      throw new Error('Template uses an unsupported printer DPI.');
    }
    const profile = profileRow(design.labelProfile);
    // The printer is looked up before the layout is parsed, so a missing printer is reported ahead
    // of an empty design.
    const printer = requireDefaultPrinter(
      profile.code,
      'No label printer is configured. Configure a label printer before test printing.',
    );
    const layout = parseLayout(design.layoutJson, profile.code);
    if (printedFields(layout).length === 0) {
      throw new Error('Cannot test print because the template has no visible objects.');
    }

    const testData = getLabelTestPrintData(layout);
    const sample = { ...DESIGNER_SAMPLE, shopName: shopName(shop), barcode: testData.encodedBarcode };
    const size = { labelWidthMm: design.labelWidth, labelHeightMm: design.labelHeight };
    // The size is spread last so that the design's own millimetres replace those of the profile.
    const settings = { ...printSettings(profile, printer), ...size };
    // The layout is drawn in dots of design.dpi, while settings carry the resolution to print at,
    // so the generator needs both. In the template tests a 300 dpi design 60 mm wide prints 480
    // dots wide, which is 60 × 203 / 25.4 rounded.
    const labels = this.generator.generate([sample], settings, layout, design.dpi);
    logDesignerTest(printer, settings, layout, labels, testData);
    return this.send(printer, settings, labels);
  }

  async testLabel(
    printerId: string,
    code: string,
    mode?: string,
    templateId?: string,
    shop?: ShopProfile | null,
  ): Promise<PrinterResult> {
    const printer = requireActivePrinter(printerId);
    const profile = profileRow(code);
    // Without a template ID this takes the default template, provided that it is active and
    // belongs to the profile; otherwise it refuses.
    const template = requireTemplateOfProfile(profile, templateId);
    const settings = printSettings(profile, printer);

    const layout = parseLayout(template.layout_json, profile.code);
    const labels = this.labelsOfMode(mode, settings, layout, template.dpi, shopName(shop));
    const { rowFeedDots } = labels.geometry;
    log.info('[LabelPrintMedia]', { printer: printer.printer_name, ...settings, rowFeedDots, rows: labels.rowCount });
    log.debug('[LabelPrintZpl]', { first: labels.zpl.slice(0, 500), last: labels.zpl.slice(-500) });
    return this.send(printer, settings, labels);
  }

  async testPrinter(printerId: string): Promise<PrinterResult> {
    return this.adapter.test(requireActivePrinter(printerId));
  }

  private labelsOfMode(
    mode: string | undefined,
    settings: PrintSettings,
    layout: LabelLayout,
    layoutDpi: number,
    shop: string,
  ): GeneratedLabels {
    const barcode = getLabelTestPrintData(layout).encodedBarcode;
    const sample: LabelData = { ...CALIBRATION_SAMPLE, shopName: shop, barcode };
    // Every entry refers to the same sample object, so a batch consists of identical labels.
    const samples = (length: number) =>
      this.generator.generate(
        Array.from({ length }, () => sample),
        settings,
        layout,
        layoutDpi,
      );
    switch (mode) {
      case 'CALIBRATE_MEDIA':
        // The command makes the printer calibrate its media sensor and carries no label, so both
        // counts are zero and the result reports no copies. The geometry is still needed because
        // testLabel logs its rowFeedDots.
        return { zpl: MEASURE_MEDIA, geometry: this.generator.geometry(settings), labelCount: 0, rowCount: 0 };
      case 'FEED_TEST':
        return this.generator.feedTest(settings);
      case 'GRID':
        return this.generator.calibrationGrid(settings);
      case 'SINGLE':
        return samples(1);
      case 'TEN_ROWS':
        // A row holds one label per column, so ten rows on two-column stock take 10 × 2 = 20
        // labels.
        return samples(10 * settings.columnCount);
      default:
        // At least one, so that a bad column count is refused in the geometry's words.
        return samples(Math.max(1, settings.columnCount));
    }
  }

  private send(printer: PrinterRow, settings: PrintSettings, labels: GeneratedLabels): Promise<PrinterResult> {
    return this.adapter.print({
      printerName: printer.printer_name,
      zpl: labels.zpl,
      copies: labels.labelCount,
      media: { profile: settings.profileCode },
    });
  }
}

function logDesignerTest(
  printer: PrinterRow,
  settings: PrintSettings,
  layout: LabelLayout,
  { zpl, geometry }: GeneratedLabels,
  testData: LabelTestPrintData,
): void {
  // The defaults let logging go on when the geometry has no column. Positions are logged for the
  // first column alone.
  const [left = 0] = geometry.columnOrigins;
  const [top = 0] = geometry.columnTopOffsets;
  const fields = printedFields(layout);
  const size = `${settings.labelWidthMm} x ${settings.labelHeightMm} mm`;
  // Takes the first occurrence of each command with the digits and commas after it, such as
  // ^LH0,0, and logs 'none' for one that is not found.
  const positioning = ['LL', 'LH', 'LT'].map((command) => new RegExp(`\\^${command}[\\d,]+`).exec(zpl)?.[0] ?? 'none');

  log.info('[LabelPrint]', { size, ...geometry, positioning });
  for (const { key, x = 0, y = 0 } of fields) {
    log.info('[LabelObject]', { key, x, y, printedX: left + x, printedY: top + y });
  }
  log.info('[ZPL]', zpl);
  log.info('[DesignerTestPrint]', {
    printer: printer.printer_name,
    profile: settings.profileCode,
    size,
    dpi: settings.dpi,
    fields: fields.length,
    ...testData,
  });
}
