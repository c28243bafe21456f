/*
 * Exercises printers through the label service against a test database and virtual printers. The
 * first group covers saving, defaults and removal, the second the settings that come out of a
 * printer and a stock, the third the jobs that test prints send. A last test feeds made-up answers
 * from Windows to the printer adapter. Most printers come from a helper that fills in valid
 * values, so a test names just the fields it is about.
 */
import { describe, expect, it } from 'vitest';
import type { LabelProfileCode } from '#common/labels/label-profiles';
import type { PrinterInput, ProfileCalibration } from '#common/labels/printer-records';
import { standardCalibration } from '#common/labels/standard-calibrations';
import { execute } from '#core/database/connection';
import { processFailure, processOutput } from '#core/spooler/spooler-host';
import { VIRTUAL_LABEL_PRINTER } from '#core/spooler/virtual-printers';
import { WindowsRawSpooler } from '#core/spooler/windows-raw-spooler';
import {
  aLabelPrinter,
  aReceiptPrinter,
  barcodesIn,
  labelPrinterInput,
  labelService,
  useVirtualPrinters,
} from '#tests/support/printers';
import { countRows, expectRefusal } from '#tests/support/refusals';
import { useShop } from '#tests/support/shop';
import { printSettings } from './calibration.ts';
import { profileRow } from './label-profiles.ts';
import { WindowsPrinterAdapter } from './windows-printer-adapter.ts';

const APPAREL = 'APPAREL_35X22';
const ACCESSORIES = 'ACCESSORIES_60X12';
const ACCESSORIES_TEMPLATE = 'template-accessories-60x12-two-zone';

useShop();
/**
 * Hands the tests the label jobs that were sent, and lets them put a printer into a fault state.
 */
const printers = useVirtualPrinters();

/**
 * Starts from the standard calibration and replaces the given members, so a refusal can be traced
 * to the one value a case changes.
 */
const calibrated = (calibration: ProfileCalibration, code: LabelProfileCode = APPAREL) => ({
  profileCalibrations: { [code]: { ...standardCalibration(code), ...calibration } },
});

describe('printer profiles', () => {
  it('refuses an invalid printer', () => {
    // Must exist before the cases run: the one with ' Taken ' shows that names are trimmed before
    // they are compared.
    aLabelPrinter({ printerName: 'Taken' });
    // The fields are typed as plain objects so that wrong values such as the usage FAX compile.
    // Some numbers follow from 203 DPI: a pitch of 37 mm is 296 dots and a label of 35 mm is 280,
    // so the third label ends at 2 × 296 + 280 = 872, which is 233 past the 639 dots of 80 mm. A
    // top offset of 12 mm puts the print at the very end of a label 12 mm high.
    const cases: [object, string][] = [
      [{ printerName: ' ' }, 'Printer name is required.'],
      [{ printerName: ' Taken ' }, 'Printer name must be unique.'],
      [{ dpi: undefined }, 'Printer dimensions and DPI must be greater than zero.'],
      [{ dpi: 203_000 }, 'No printer has 203000 DPI. Enter what yours has, such as 203 or 300.'],
      [{ printerUsage: 'FAX' }, 'Printer usage is invalid.'],
      [{ compatibleProfiles: [] }, 'Label printers require at least one compatible label profile.'],
      [{ isActive: false, compatibleProfiles: ['A4'] }, 'A default printer must be active.'],
      [{ compatibleProfiles: ['A4'] }, 'Invalid label profile.'],
      [{ columnCount: 1.5 }, 'Column count must be a positive whole number.'],
      [calibrated({ columnCount: 1e9 }), 'Column count cannot exceed 100.'],
      [{ darkness: 31 }, 'Darkness must be between 0 and 30.'],
      [{ columnOffsets: [{ xMm: '1', yMm: 0 }] }, 'Column offsets must be valid numbers.'],
      [calibrated({ leftOffsetMm: 25.1 }), 'Horizontal and vertical offsets must be between -200 and +200 dots.'],
      [
        calibrated({ mediaWidthMm: 80 }),
        'Calibration error: rightmost label boundary 872 exceeds printable width 639 by 233 dots; configured tolerance is 2 dots.',
      ],
      [
        calibrated({ columnPitchMm: 20 }),
        'Column spacing is too small for this label size. Label width: 280 dots. Column pitch: 160 dots.',
      ],
      [calibrated({ topOffsetMm: 12 }, ACCESSORIES), 'These offsets move the print off the label. Make them smaller.'],
      [calibrated({ dpi: 20 }), 'These settings leave no room for a barcode. Check the media width and the DPI.'],
      [calibrated({ verticalGapMm: -1 }), 'Vertical gap cannot be negative.'],
      [
        calibrated({ mediaTracking: 'MARK', rowFeedMm: 30 }),
        'For GAP/NOTCH media, row feed must equal label height plus vertical gap.',
      ],
    ];
    // One printer is attempted per case, and each must fail with its own message, which also pins
    // the order of the checks.
    for (const [fields, message] of cases) {
      expectRefusal(() => aLabelPrinter(fields), message);
    }
  });

  it('lets a printer whose stored calibration cannot print be changed in other ways', () => {
    const { id } = aLabelPrinter();
    const { profileCalibrations } = calibrated({ mediaWidthMm: 80 });
    // Written straight to the table, because the service would refuse this calibration.
    execute('UPDATE printer_profiles SET profile_calibrations_json = ?', [JSON.stringify(profileCalibrations)]);
    // The input leaves the calibrations out, so the stored ones stay and resolve to the same
    // settings before and after. The trial passes over them, and the new name is saved.
    expect(labelService().updatePrinter(id, labelPrinterInput({ printerName: 'Back' })).printer_name).toBe('Back');
  });

  it('gives each label profile one default printer', () => {
    // A function and not a value, since the assignments are read again after each change. The
    // names come in the order of the two stocks.
    const defaults = () => [APPAREL, ACCESSORIES].map((code) => labelService().getDefaultPrinter(code)?.printer_name);
    const front = aLabelPrinter({ printerName: 'Front' });
    // Created without a claim to any stock, so Front holds both at this point.
    const back = aLabelPrinter({ printerName: 'Back', isDefault: false });

    labelService().setDefaultPrinter(back.id, ACCESSORIES);
    expect(defaults()).toEqual(['Front', 'Back']);
    // Without a code the latest assignment counts, and that is the one just made to Back.
    expect(labelService().getDefaultPrinter()?.id).toBe(back.id);

    // Saved as a default again, Front takes back every stock it suits, including the one given to
    // Back.
    labelService().updatePrinter(front.id, labelPrinterInput({ printerName: 'Front' }));
    expect(defaults()).toEqual(['Front', 'Front']);
    // The list puts defaults first, then sorts by name. The flag of Back has gone to 0 although
    // only Front was updated.
    expect(
      labelService()
        .getPrinters()
        .map((printer) => printer.is_default),
    ).toEqual([1, 0]);

    labelService().updatePrinter(front.id, labelPrinterInput({ printerName: 'Front', isDefault: false }));
    // Giving up the defaults does not hand them back to the printer that had them earlier.
    expect(defaults()).toEqual([undefined, undefined]);

    // A receipt printer with no label stocks has nothing to be the default of, so asking for it
    // leaves the flag at 0.
    const receipts = aReceiptPrinter({ isDefault: true });
    expect(receipts.is_default).toBe(0);
    expectRefusal(
      () => labelService().setDefaultPrinter(receipts.id, APPAREL),
      'Printer is not compatible with the label profile.',
    );
  });

  it('keeps the usage and calibrations that an update leaves out', () => {
    const saved = aLabelPrinter({ printerUsage: 'BOTH', ...calibrated({ darkness: 20 }) });
    // Compares the whole row, so any other column that changed along with the speed would fail the
    // test.
    expect(labelService().updatePrinter(saved.id, labelPrinterInput({ printSpeed: 5 }))).toEqual({
      ...saved,
      print_speed: 5,
    });
  });

  it('removes a printer only when nothing has it as its default', () => {
    const { id } = aLabelPrinter();
    const refusal = 'Set another printer as default before removing this printer.';
    // Refused because the printer is the default of label stocks.
    expectRefusal(() => labelService().deletePrinter(id), refusal);

    // Switching the printer off drops its defaults, and switching it on again does not restore
    // them.
    labelService().deactivatePrinter(id);
    expect(labelService().activatePrinter(id)).toMatchObject({ is_active: 1, is_default: 0 });
    // From here on it is the receipt choice, not a label stock, that may hold the printer back.
    execute('UPDATE central_print_settings SET default_receipt_printer_id = ?', [id]);
    // The usage BOTH makes the printer fit for receipts, so the choice above counts and removal is
    // refused.
    labelService().updatePrinter(id, labelPrinterInput({ printerUsage: 'BOTH', isDefault: false }));
    expectRefusal(() => labelService().deletePrinter(id), refusal);

    // As a label printer it can no longer print receipts. The settings still name it, but that no
    // longer prevents its removal.
    labelService().updatePrinter(id, labelPrinterInput({ printerUsage: 'LABEL', isDefault: false }));
    expect(labelService().deletePrinter(id)).toEqual({ id });
    // The second attempt finds no default either and so gets as far as the missing row.
    expectRefusal(() => labelService().deletePrinter(id), 'Printer not found.');
  });
});

describe('print settings', () => {
  const shift = { xMm: 1.5, yMm: 2 };
  const still = { xMm: 0, yMm: 0 };
  // Stores a calibration with just these members, unlike calibrated, so that whatever is missing
  // has to come from the printer or the stock.
  const only = (code: LabelProfileCode, calibration: ProfileCalibration) => ({
    profileCalibrations: { [code]: calibration },
  });

  // The printer's own pitch and feed of 50 are ignored in favour of 35 + 2 = 37 and 22 + 2 = 24. A
  // gap of -1 counts as zero, so the feed is 22. A single column takes the label width of 35 as
  // its pitch. Continuous media raise a feed of 20 to the height of 22 and keep one of 30. The
  // narrow stock does not inherit the printer's offsets, and of its own it keeps the sideways
  // part.
  it.each<[LabelProfileCode, Partial<PrinterInput>, object]>([
    [APPAREL, { columnPitchMm: 50, rowFeedMm: 50 }, { columnPitchMm: 37, rowFeedMm: 24 }],
    [APPAREL, { verticalGapMm: -1, mediaTracking: 'MARK' }, { rowFeedMm: 22, mediaTracking: 'NOTCH' }],
    [
      APPAREL,
      only(APPAREL, { columnCount: 1, columnPitchMm: 37, rowFeedMm: 30 }),
      { columnPitchMm: 35, rowFeedMm: 24 },
    ],
    [APPAREL, only(APPAREL, { mediaTracking: 'CONTINUOUS', rowFeedMm: 20 }), { rowFeedMm: 22 }],
    [APPAREL, calibrated({ mediaTracking: 'CONTINUOUS', rowFeedMm: 30, leftOffsetMm: 25 }), { rowFeedMm: 30 }],
    [APPAREL, { columnOffsets: [shift] }, { columnOffsets: [shift, still, still] }],
    [ACCESSORIES, { columnOffsets: [shift] }, { mediaWidthMm: 60, columnCount: 1, columnOffsets: [still] }],
    [
      ACCESSORIES,
      only(ACCESSORIES, { mediaWidthMm: 62, columnOffsets: [shift] }),
      { columnOffsets: [{ xMm: 1.5, yMm: 0 }] },
    ],
  ])('for %s of a printer with %j', (code, fields, settings) => {
    // Only the members named in the case are compared; the other settings may have any value.
    expect(printSettings(profileRow(code), aLabelPrinter(fields))).toMatchObject(settings);
  });
});

describe('test prints', () => {
  it('calibrates one label stock without touching the other', async () => {
    const { id } = aLabelPrinter();
    // The first job is the yardstick for the last one, so it has to be sent before the calibration
    // changes.
    await labelService().testLabel(id, APPAREL);

    // Changes the calibration of the other stock alone, moving its print 1 mm, which is 8 dots at
    // 203 DPI.
    labelService().updatePrinter(id, labelPrinterInput(calibrated({ leftOffsetMm: 1 }, ACCESSORIES)));
    await labelService().testLabel(id, ACCESSORIES, 'FEED_TEST', ACCESSORIES_TEMPLATE);
    await labelService().testLabel(id, APPAREL);

    // The jobs come in the order they were sent.
    const [before, feedTest, after] = printers.labelJobs();
    expect(feedTest).toContain('^FO16,8');
    // In ZPL, ^LL sets the label length; the feed test is expected to go out without it.
    expect(feedTest).not.toContain('^LL');
    expect(after).toBe(before);
  });

  // The columns are the mode, the copies reported, the barcodes found in the job and a text it
  // must contain. TEN_ROWS makes 10 rows of 3 columns, hence 30. GRID prints 3 labels without a
  // barcode, and CALIBRATE_MEDIA sends a command to the printer and no label.
  it.each([
    ['SINGLE', 1, 1, 'MILITARY PANT'],
    ['ROW', 3, 3, '^FD569^FS'],
    ['TEN_ROWS', 30, 30, 'BC000001'],
    ['GRID', 3, 0, 'COLUMN 3'],
    ['CALIBRATE_MEDIA', 0, 0, '~JC'],
  ])('sends the mode %s as %i labels and stores nothing', async (mode, copies, barcodes, content) => {
    const result = await labelService().testLabel(aLabelPrinter().id, APPAREL, mode);

    expect(result).toMatchObject({ success: true, requestedCopies: copies, printedCopies: copies, spoolerJobId: 1 });
    expect(printers.labelJobs()[0]).toContain(content);
    expect(barcodesIn(printers.labelJobs()[0])).toHaveLength(barcodes);
    // Counts cannot be negative, so a sum of zero means that both tables are empty.
    expect(countRows('print_history') + countRows('barcode_print_executions')).toBe(0);
  });

  it('refuses a template of the other stock and an inactive printer', async () => {
    const { id } = aLabelPrinter();
    const refusal = 'Compatible active template not found.';
    // A template must belong to the stock being tested. The first call names none and finds no
    // match for this stock, and the second names one of the other stock.
    await expect(labelService().testLabel(id, ACCESSORIES)).rejects.toThrow(refusal);
    await expect(labelService().testLabel(id, APPAREL, 'ROW', ACCESSORIES_TEMPLATE)).rejects.toThrow(refusal);

    // Done last, since an inactive printer would be refused before its template mattered.
    labelService().deactivatePrinter(id);
    await expect(labelService().testPrinter(id)).rejects.toThrow('Active printer not found.');
  });

  it('answers a rupee test that does not reach the printer instead of raising', async () => {
    const { id } = aLabelPrinter();
    expect((await labelService().testPrinter(id)).message).toMatch(/^Rupee bitmap test sent/);
    // The graphic field announces 78 bytes at 3 per row, which is 26 rows of 24 dots. Each byte is
    // written as two hex digits, hence the 156 characters.
    expect(printers.labelJobs()[0]).toMatch(/^\^XA\r\n\^PW480\r\n\^LH0,0\r\n\^FO20,20\^GFA,78,78,3,[0-9A-F]{156}\^FS/);

    // Set after the successful print, so both outcomes are seen on the same printer. The failure
    // comes back as a result with a code, and the promise does not reject.
    printers.setFault(VIRTUAL_LABEL_PRINTER, 'OFFLINE');
    expect(await labelService().testPrinter(id)).toMatchObject({
      success: false,
      code: 'SPOOLER_REJECTED',
      message: 'Rupee bitmap test failed to reach the printer.',
      printedCopies: 0,
    });
  });
});

it('turns the state in Windows into a status on which a run stops or goes on', async () => {
  // A state that reads as ready. Each case replaces a few members, so the expected code follows
  // from those.
  const ready = { exists: true, workOffline: false, printerStatus: 3, detectedErrorState: 2 };
  const inState = (state: object) => processOutput(JSON.stringify({ ...ready, ...state }));
  // Several cases settle which sign wins: a printer that does not exist is reported as not found
  // even if it is also marked offline, and status 7 means offline whatever error 4 would say.
  // Error state 11 does not stop a run. An answer that is not JSON and a process that failed both
  // end as STATUS_FAILED.
  const cases = [
    [inState({ detectedErrorState: 11 }), 'READY'],
    [inState({ exists: false, workOffline: true }), 'PRINTER_NOT_FOUND'],
    [inState({ printerStatus: 7, detectedErrorState: 4 }), 'PRINTER_OFFLINE'],
    [inState({ detectedErrorState: 9 }), 'PRINTER_OFFLINE'],
    [inState({ detectedErrorState: 3 }), 'PAPER_LOW'],
    [inState({ detectedErrorState: 7 }), 'DOOR_OPEN'],
    [processOutput('not JSON'), 'STATUS_FAILED'],
    [processFailure('SPOOLER_TIMEOUT'), 'STATUS_FAILED'],
  ] as const;

  for (const [answer, code] of cases) {
    // The platform check and the PowerShell call are replaced, so the test starts no process and
    // runs on any system.
    const spooler = new WindowsRawSpooler({ isWindows: () => true, spawnPowerShell: async () => answer });
    const status = await new WindowsPrinterAdapter(spooler).getStatus({ printer_name: 'Counter' });
    // READY is the one code here that counts as success; even low paper reports false.
    expect(status).toMatchObject({ code, success: code === 'READY' });
  }
});
