/*
 * Checks the generated ZPL text itself, mostly as exact commands, so a change of order, spacing or
 * rounding shows up here. Most cases go through draw, which stores fields as JSON, parses them as
 * a layout and returns the commands of one label without the frame. The expected numbers are dots
 * at 203 dpi, about 8 to the millimetre. The groups cover the format around a row, then texts and
 * prices, then barcodes.
 */
import { describe, expect, it, vi } from 'vitest';
import type { LabelData } from '#common/labels/label-data';
import type { LabelField } from '#common/labels/layout';
import { parseLayout } from '#common/labels/parse-layout';
import { log } from '#core/logging/log';
import type { PrintSettings } from './print-settings.ts';
import { ZplLabelGeneratorService } from './zpl-label-generator-service.ts';

/**
 * 78 bytes at 3 bytes a row make a picture 26 dots high.
 */
const GLYPH =
  '^GFA,78,78,3,0000000000000000000FFF001FFE000070000038000018000FFF001FFE000018000030000070000FE0000F80000E0000' +
  '07000003800001C00000E000007000003800001C00000000000000000000^FS';
/**
 * 109 mm of media are 871 dots and a row feed of 24 mm is 192. draw cuts this text off by its
 * length alone, so settings passed to draw must not change the length of the frame.
 */
const APPAREL_START = '^XA^CI28^MNY^PW871^LL192^LH0,0^LS0^LT0^PR3~SD15';
const APPAREL_END = '^PQ1,0,1,N^XZ';

/**
 * Three labels of 280 dots at a pitch of 296 end at 872, one dot past the media. The tolerance of
 * 2 lets this row print.
 */
const APPAREL: PrintSettings = {
  profileCode: 'APPAREL_35X22',
  dpi: 203,
  speed: 3,
  darkness: 15,
  mediaTracking: 'GAP',
  mediaWidthMm: 109,
  labelWidthMm: 35,
  labelHeightMm: 22,
  columnCount: 3,
  columnPitchMm: 37,
  rowFeedMm: 24,
  horizontalGapMm: 2,
  verticalGapMm: 2,
  leftOffsetMm: 0,
  topOffsetMm: 0,
  columnOffsets: [],
  boundaryToleranceDots: 2,
};

/**
 * Keeps the pitch of 37 mm from the apparel roll on purpose: it is smaller than the label and must
 * not matter with a single column.
 */
const ACCESSORIES: PrintSettings = {
  ...APPAREL,
  profileCode: 'ACCESSORIES_60X12',
  mediaWidthMm: 60,
  labelWidthMm: 60,
  labelHeightMm: 12,
  columnCount: 1,
  rowFeedMm: 14,
};

/**
 * Has no MRP, brand or ready-made variant, so tests that use those see the fallbacks unless they
 * add them.
 */
const PANT: LabelData = {
  shopName: 'Shop',
  productName: 'MILITARY PANT',
  color: 'GREEN',
  size: 'XL',
  sellingPrice: 569,
  barcode: '000000000123',
};

const generator = new ZplLabelGeneratorService();

/** The commands that the stored fields give on one apparel label. */
function draw(fields: object[], data: Partial<LabelData> = {}, settings: Partial<PrintSettings> = {}): string {
  // The spread comes last, so a field can still set visible to false. Going through JSON also
  // drops undefined members, as in a stored layout.
  const stored = JSON.stringify({ fields: fields.map((field) => ({ visible: true, ...field })) });
  const layout = parseLayout(stored, 'APPAREL_35X22');
  const { zpl } = generator.generate([{ ...PANT, ...data }], { ...APPAREL, ...settings }, layout);
  return zpl.slice(APPAREL_START.length, -APPAREL_END.length);
}

describe('formats', () => {
  it('draws the built-in apparel label', () => {
    // A single label leaves the other two columns blank, so seven objects are all there is. The
    // glyph sits 2 dots below the top of the price because its 26 dots are centred on a font
    // height of 30.
    expect(generator.generate([PANT], APPAREL).zpl).toBe(
      `${APPAREL_START}^FO6,5^A0N,16,16^FB274,1,0,L,0^FDShop^FS` +
        '^FO6,25^A0N,18,18^FB268,1,0,L,0^FDMILITARY PANT^FS' +
        '^FO6,47^A0N,14,14^FB274,1,0,L,0^FDGREEN XL^FS' +
        '^FO6,66^BY1,2,40^BCN,40,N,N,N,A^FD000000000123^FS' +
        '^FO6,111^A0N,13,13^FB274,1,0,L,0^FD000000000123^FS' +
        `^FO201,136${GLYPH}^FO223,134^A0N,30,26^FB51,1,0,L,0^FD569^FS${APPAREL_END}`,
    );
  });

  it('writes one format a row and leaves the rest of a short row blank', () => {
    const { zpl, rowCount } = generator.generate(Array<LabelData>(7).fill(PANT), APPAREL);
    // Picks the x of each object at y = 5, which only the shop names have. They repeat at the
    // pitch: 6, 6 + 296 and 6 + 592.
    const shopNames = zpl.split('\r\n').map((format) => format.match(/(?<=\^FO)\d+(?=,5\^)/g));
    expect(rowCount).toBe(3);
    expect(shopNames).toEqual([['6', '302', '598'], ['6', '302', '598'], ['6']]);
  });

  it('draws the calibration grid, with the last column cut at the edge of the roll', () => {
    const { zpl, labelCount } = generator.calibrationGrid(APPAREL);
    expect(labelCount).toBe(3);
    // The last label starts at 592, so 279 of its 280 dots lie on the media. The edge line is 2
    // dots thick and starts at 871 - 2 = 869.
    expect(zpl).toContain(
      '^FO592,0^GB279,176,2^FS^FO600,8^A0N,18,18^FDCOLUMN 3^FS^FO600,32^A0N,14,14^FDX=592 Y=0 W=279^FS' +
        `^FO869,0^GB2,192,2^FS${APPAREL_END}`,
    );
  });

  it('frames accessories in lines, without tracking and label length, and ignores a stale pitch', () => {
    // The line breaks become bars to keep the expected text on one line. Darkness comes before
    // speed in this frame, the reverse of the apparel one.
    expect(generator.feedTest(ACCESSORIES).zpl.split('\r\n').join('|')).toBe(
      '^XA|^CI28|^PW480|^LH0,0|~SD15|^PR3|^LS0|^LT0|^FO8,8^A0N,16,16^FDFEED TEST^FS|^PQ1,0,1,N|^XZ',
    );
  });

  it('holds speed and darkness within what the printer takes', () => {
    // Speed 0 rises to 1 and darkness 31 falls to 30. The third caption shows that all columns are
    // still drawn.
    const { zpl } = generator.feedTest({ ...APPAREL, mediaTracking: 'CONTINUOUS', speed: 0, darkness: 31 });
    expect(zpl).toMatch(/^\^XA\^CI28\^MNN.*\^PR1~SD30.*FEED TEST 3/);
  });

  // -0.5 mm is -4 dots, which moves 8,10 to 4,6. 25 mm is 200 dots, the largest offset allowed,
  // and gives 208,210.
  it.each([
    [-0.5, '^FO4,6^'],
    [25, '^FO208,210^'],
  ])('moves every object by a global offset of %d mm without a boundary error', (offset, position) => {
    expect(draw([{ key: 'size', x: 8, y: 10 }], {}, { leftOffsetMm: offset, topOffsetMm: offset })).toContain(position);
  });

  it('stops a label as a whole at the edge of the media, and sends no negative origin', () => {
    const settings = { ...APPAREL, leftOffsetMm: -2.5, topOffsetMm: -2.5 };
    const origins = (zpl: string) => zpl.match(/(?<=\^FO)[^^]+/g);
    // Each label draws seven objects, so this keeps the shop name and the product name of both.
    const firstTwo = origins(generator.generate([PANT, PANT], settings).zpl)?.filter((_, index) => index % 7 < 2);
    // The offset is -20 dots. The first label would start its text at -14,-15 and is moved back
    // until that text touches 0,0, with the 20 dots between its lines intact. The second is only
    // too high, so its x stays at 296 - 20 + 6 = 282.
    expect(firstTwo).toEqual(['0,0', '0,20', '282,0', '282,20']);
    // The frame loses the 20 dots outside the media on both sides: 280 becomes 260 and 176 becomes
    // 156.
    expect(generator.calibrationGrid(settings).zpl).toContain('^FO0,0^GB260,156,2^FS');
    expect(generator.calibrationGrid(settings).zpl + generator.feedTest(settings).zpl).not.toMatch(/\^FO(\d+,)?-/);
  });

  // Fills the first two columns, so that the shift of 1 mm, or 8 dots, reaches the third and moves
  // the boundary from 872 to 880.
  const noShift = { xMm: 0, yMm: 0 };
  // The first row breaks two rules and expects both in one message. Each message is matched as a
  // part of the full text.
  it.each<[Partial<PrintSettings>, string]>([
    [{ rowFeedMm: 0, columnCount: 2.5 }, 'rowFeedMm must be greater than zero. columnCount must be a positive whole'],
    [{ columnOffsets: [{ xMm: Number.NaN, yMm: 0 }] }, 'Column offsets must be valid numbers.'],
    [{ leftOffsetMm: 25.5 }, 'Printer calibration offsets must be between -200 and +200 dots.'],
    [{ labelWidthMm: 60 }, 'Label width: 480 dots. Column pitch: 296 dots.'],
    [{ boundaryToleranceDots: -1 }, 'Boundary tolerance must be a non-negative whole number of dots.'],
    [{ boundaryToleranceDots: 0 }, 'boundary 872 exceeds printable width 871 by 1 dots; configured tolerance is 0'],
    [{ columnOffsets: [noShift, noShift, { xMm: 1, yMm: 0 }] }, 'boundary 880 exceeds printable width 871 by 9 dots'],
  ])('refuses the settings %j', (settings, message) => {
    expect(() => generator.generate([PANT], { ...APPAREL, ...settings })).toThrow(message);
  });
});

describe('texts and prices', () => {
  const size = { key: 'size', x: 6, y: 20, width: 100 };
  // Two lines of 16 and a spacing of 4 take 36 of the 40 dots, so the text starts at 20 + 4 = 24.
  // Both lines are reserved although the text fills only one.
  const twoLines = { height: 40, lineLimit: 2, lineSpacing: 4, verticalAlignment: 'BOTTOM', alignment: 'CENTER' };

  // Wrapped text is sent as a separate field for each line, here 16 dots apart. The ground of
  // reversed text comes first, since ^FR inverts what already lies under it. The character limit
  // counts the prefix, and truncateMode NONE switches it off. The barcode digits outgrow a box of
  // 50 dots rather than lose a digit.
  it.each<[object, string]>([
    [{ ...twoLines, prefix: 'Size: ', textTransform: 'UPPERCASE' }, '^FO6,24^A0N,16,16^FB100,1,0,C,0^FDSIZE: XL^FS'],
    [
      { fontName: 'D', rotation: 'R', reversePrint: true, boldSimulation: true },
      '^FO6,20^GB22,100,22^FS^FO8,20^ADR,16,16^FB100,1,0,L,0^FR^FDXL^FS',
    ],
    [
      { key: 'productName', width: 70, lineLimit: 2, suffix: ' WITH BELT' },
      '^FO6,20^A0N,16,16^FB70,1,0,L,0^FDMILITARY^FS^FO6,36^A0N,16,16^FB70,1,0,L,0^FDPANT WIT^FS',
    ],
    [{ prefix: 'Item ', maxCharacters: 6 }, '^FO6,20^A0N,16,16^FB100,1,0,L,0^FDItem X^FS'],
    [{ maxCharacters: 1, truncateMode: 'NONE', textTransform: 'LOWERCASE' }, '^FO6,20^A0N,16,16^FB100,1,0,L,0^FDxl^FS'],
    [{ boldSimulation: true }, '^FO6,20^A0N,16,16^FB100,1,0,L,0^FDXL^FS^FO7,20^A0N,16,16^FB100,1,0,L,0^FDXL^FS'],
    [{ key: 'shopName', boldSimulation: true }, '^FO6,20^A0N,16,16^FB100,1,0,L,0^FDShop^FS'],
    [{ key: 'brand', reversePrint: true }, '^FO6,20^A0N,16,16^FB100,1,0,L,0^FR^FD^FS'],
    [{ key: 'barcodeText', width: 50 }, '^FO6,20^A0N,10,10^FB60,1,0,L,0^FD000000000123^FS'],
    [{ key: 'constructor' }, '^FO6,20^A0N,16,16^FB100,1,0,L,0^FD^FS'],
  ])('draws %j', (members, zpl) => {
    expect(draw([{ ...size, ...members }])).toBe(zpl);
  });

  // Command characters, control characters and non-breaking spaces each leave at most one space
  // between words. Without a limit 48 characters remain, and a limit of 0 keeps all 60.
  it.each([
    [' A^B~C\\D\r\n\u00a0E ', undefined, 'A B C D E'],
    ['A\u001eXZ\u0010JR\u0000\u007f\u0085B', undefined, 'A XZ JR B'],
    ['x'.repeat(60), undefined, 'x'.repeat(48)],
    ['x'.repeat(60), 0, 'x'.repeat(60)],
    ['Kurta', 3, 'Kur'],
  ])('makes %j safe and cuts it at %j', (productName, maxCharacters, printed) => {
    expect(draw([{ key: 'productName', fontWidth: 8, maxCharacters }], { productName })).toContain(`^FD${printed}^FS`);
  });

  // Every case has an MRP of 699. With one decimal place 100.45 is first rounded to 100.5 and then
  // to 101. An MRP below the selling price gives way to it, hence 799. Prefix and character limit
  // leave a price alone, as a cut price would be a wrong one.
  it.each<[number, Partial<LabelField>, string]>([
    [149.5, { prefix: 'Rs. ' }, '150'],
    [100.45, {}, '100'],
    [100.45, { decimalPlaces: 1 }, '101'],
    [569, { useMRP: true }, '699'],
    [569, { key: 'mrp' }, '699'],
    [799, { key: 'mrp' }, '799'],
    [12999, { maxCharacters: 4 }, '12999'],
  ])('prints the price %d with %j as %s', (sellingPrice, members, digits) => {
    expect(draw([{ key: 'sellingPrice', ...members }], { sellingPrice, mrp: 699 })).toContain(`^FD${digits}^FS`);
  });

  // Barcode digits and sizes become smaller instead of being cut, and the digits ignore the font
  // name and the character limit. A second line lets the variant keep a font of 28 where a single
  // line forces it down to 15.
  it.each<[LabelField, string]>([
    [{ key: 'barcodeText', fontWidth: 26, fontHeight: 26 }, '^A0N,16,16^FB100,1,0,L,0^FD000000000123^FS'],
    [{ key: 'barcodeText', fontName: 'D', maxCharacters: 8 }, '^A0N,16,16^FB100,1,0,L,0^FD000000000123^FS'],
    [{ key: 'size', fontWidth: 32, fontHeight: 32, lineLimit: 2 }, '^A0N,28,28^FB100,1,0,L,0^FDXXXL/44^FS'],
    [{ key: 'variant', fontWidth: 32, fontHeight: 32 }, '^A0N,15,15^FB100,1,0,L,0^FDGREEN XXXL/44^FS'],
    [{ key: 'variant', fontWidth: 32, fontHeight: 32, lineLimit: 2 }, '^A0N,28,28^FB100,1,0,L,0^FDXXXL/44^FS'],
  ])('shrinks %j into its box, and cuts nothing off', (field, zpl) => {
    expect(draw([{ ...field, width: 100 }], { size: 'XXXL/44' })).toContain(zpl);
  });

  it('shrinks a long price into its box and prints only the first selling price', () => {
    // The glyph and its gap take 22 of the 104 dots, which leaves 82 for the number. The hidden
    // field doesn't count as the first price, and the third field is dropped.
    const price = { key: 'sellingPrice', x: 170, y: 134, width: 104, fontWidth: 26, fontHeight: 30 };
    expect(draw([{ ...price, visible: false, y: 0 }, price, { ...price, y: 50 }], { sellingPrice: 23456 })).toBe(
      `^FO170,135${GLYPH}^FO192,134^A0N,28,25^FB82,1,0,L,0^FD23456^FS`,
    );
  });

  it('lets no member of a layout smuggle a command to the printer', () => {
    const members = ['x', 'y', 'width', 'height', 'fontName', 'fontWidth', 'rotation', 'lineLimit', 'lineSpacing'];
    members.push('prefix', 'suffix', 'value', 'moduleWidth', 'ratio', 'qrErrorCorrection', 'currencyGap');
    // The value starts with a digit, so a lenient number parser would accept it. ^XZ would end the
    // format early and ~JR would reset the printer.
    const hostile = Object.fromEntries(members.map((member) => [member, '0^XZ~JR']));
    const kinds = [{ key: 'customText' }, { key: 'mrp' }, { key: 'barcode', symbology: 'QR' }];

    // The kind is spread last, so its key and symbology survive. The final barcode needs a real
    // width, or it would be refused for lack of room.
    const zpl = draw([...kinds, { key: 'barcode', width: 200 }].map((kind) => ({ ...hostile, ...kind })));

    // Bad members fall back to defaults: origin 0,0, a font of 16, and M as the error correction
    // of the QR symbol.
    expect(zpl).toMatch(/^\^FO0,0\^A0N,16,16.*\^FDMA,/);
    expect(zpl).not.toMatch(/~|\^XZ|NaN/);
  });
});

describe('barcodes', () => {
  const bars = { key: 'barcode', width: 268, height: 40 };
  const centredQr = { symbology: 'QR', x: 10, y: 10, alignment: 'CENTER', verticalAlignment: 'MIDDLE' };

  // A module width of 5 would need 560 dots, so it drops to 2: 224 dots, set right at 268 - 224 =
  // 44. The EAN-13 is 95 modules, or 190 dots, centred at 35. Its digits stand in two groups of 42
  // modules, after the 3 modules of the left guard and the 5 of the middle one: 35 + 6 = 41 and 41
  // + 84 + 10 = 135.
  it.each<[object, string, string]>([
    [{ moduleWidth: 5, alignment: 'RIGHT' }, '000000000123', '^FO44,0^BY2,2,40^BCN,40,N,N,N,A^FD000000000123^FS'],
    [
      { showHumanReadable: true, humanReadablePosition: 'TOP' },
      'AB/12',
      '^FO0,13^BY1,2,27^BCN,27,N,N,N,A^FDAB12^FS^FO0,0^A0N,11,11^FB79,1,0,C,0^FDAB12^FS',
    ],
    [
      { symbology: 'EAN13', width: 260, height: 80, moduleWidth: 2, alignment: 'CENTER', showHumanReadable: true },
      '2608090001235',
      '^FO35,0^BY2^BEN,56,N,N^FD260809000123^FS' +
        '^FO41,58^A0N,22,22^FB84,1,0,C,0^FD2608090^FS^FO135,58^A0N,22,22^FB84,1,0,C,0^FD001235^FS',
    ],
    [{ ...centredQr, width: 100, height: 100 }, '000000000123', '^FO16,16^BY2,2,10^BQN,2,3^FDMA,000000000123^FS'],
  ])('draws %j', (members, barcode, zpl) => {
    expect(draw([{ ...bars, ...members }], { barcode })).toBe(zpl);
  });

  // Code 128 takes 11 modules a character and 13 for the stop. BC000001 is a start, two letters, a
  // switch to digit pairs, three pairs and a check character: 8 x 11 + 13 = 101. The twelve digits
  // need a start, a switch, six pairs and a check: 9 x 11 + 13 = 112. One dot less must be
  // refused.
  it.each(Object.entries({ BC000001: 101, '000000000123': 112, A5678901: 112, '56789': 90, '5678': 68, '567': 68 }))(
    'needs room for Code 128 of %s: %i modules',
    (barcode, width) => {
      expect(draw([{ ...bars, width }], { barcode })).toContain('^BY1');
      expect(() => draw([{ ...bars, width: width - 1 }], { barcode })).toThrow(`cannot fit inside ${width - 1} dots`);
    },
  );

  // Each box ends at 280, but the third column has only 279 printable dots. The bars must not get
  // thinner or fail there, so the same thickness has to occur three times, which splits the text
  // into four.
  it.each<[Partial<LabelField>, string]>([
    [{ x: 168, width: 112 }, '^BY1,'],
    [{ x: 56, width: 224, moduleWidth: 2 }, '^BY2,'],
    [{ x: 165, width: 115, symbology: 'EAN13' }, '^BY1^'],
  ])('print alike on every label of a row in a box at the right edge: %j', (members, thickness) => {
    const fields = [{ ...bars, visible: true, ...members }];
    const { zpl } = generator.generate([PANT, PANT, PANT], APPAREL, { profileCode: 'APPAREL_35X22', fields });
    expect(zpl.split(thickness)).toHaveLength(4);
  });

  // A fixed module width of 3 needs 3 x 112 = 336 dots in a box of 268, and without auto-fit it is
  // refused rather than reduced. 114 dots is one less than the EAN-13 box that still prints in the
  // test above.
  it.each<[object, string, string]>([
    [{}, '#$%', 'Barcode contains no printable ZPL characters.'],
    [{ moduleWidth: 3, barcodeAutoFit: false }, '000000000123', 'needs 336 dots at module width 3, but the designer'],
    [{ symbology: 'EAN13', width: 114 }, '000000000123', 'EAN-13 000000000123 cannot fit inside 114 dots.'],
    [{ symbology: 'EAN13', moduleWidth: 3, barcodeAutoFit: false }, '000000000123', 'exceeds the configured barcode'],
    [{ symbology: 'EAN13' }, 'BC000001', 'EAN-13 requires a numeric 12/13 digit value.'],
  ])('refuses %j for %s', (members, barcode, message) => {
    expect(() => draw([{ ...bars, ...members }], { barcode })).toThrow(message);
  });

  it('prints an oversized QR symbol with a warning', () => {
    const warn = vi.spyOn(log, 'warn');
    // Even at the smallest module size of 1 the symbol needs 29 dots. It stays at the corner of
    // its box, as there is no room left to centre it.
    expect(draw([{ ...bars, ...centredQr, width: 20, height: 20, qrErrorCorrection: 'L' }])).toBe(
      '^FO10,10^BY2,2,10^BQN,2,1^FDLA,000000000123^FS',
    );
    expect(warn).toHaveBeenCalledWith(
      '[Barcode Center] QR needs 29 dots but the available square is 20 dots (9-dot overflow). This warning is advisory.',
    );
  });
});
