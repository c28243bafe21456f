/*
 * Tests the barcode helpers from scan to drawing: which stored codes a scan may stand for, how a
 * value becomes the 95 modules of an EAN-13 symbol, and where the bars and digits are placed. The
 * expected values are literals, and the order of the candidates matters because it is the order in
 * which they are tried.
 */
import { describe, expect, it } from 'vitest';
import { barcodeLookupCandidates } from './barcode-normalizer.ts';
import { calculateEan13Checksum, encodeEan13 } from './ean13-encoder.ts';
import { createEan13Layout } from './ean13-layout.ts';

describe('barcodeLookupCandidates', () => {
  // 000000005920 passes as UPC-A, since 3×2 + 9 + 3×5 = 30 gives check digit 0, so the form with a
  // leading 0 comes first. 000000005921 fails that test and stands for itself alone. Of the
  // wrapped codes, 00000000001489 begins with 00 and has a valid check digit, so its bare first 12
  // digits are tried last.
  it.each([
    [' \t\r\n', []],
    ['bc000001', ['bc000001']],
    ['0000 00005920', ['0000 00005920']],
    ['12345678', ['12345678']],
    ['000000005921', ['000000005921']],
    ['000000005920', ['000000000592', '000000005920', '00000000592']],
    ['000000000000', ['000000000000', '00000000000']],
    ['260828\t0000024\r\n', ['2608280000024', '260828000002']],
    ['02608280000024', ['02608280000024', '026082800000', '2608280000024', '260828000002']],
    ['00000000001489', ['00000000001489', '0000000001489', '000000000148', '000000000014']],
    ['12608280000024', ['12608280000024', '126082800000']],
    ['000000000014978', ['000000000014978', '000000000014']],
  ])('reads %j', (scan, candidates) => {
    expect(barcodeLookupCandidates(scan)).toEqual(candidates);
  });
});

describe('encodeEan13', () => {
  it('adds the check digit, or accepts a correct one', () => {
    // The weighted sum of the 12 digits is 85, so the check digit is 5.
    expect(encodeEan13(' 260809000123 ')).toMatchObject({ encodedValue: '2608090001235', checksum: 5 });
    expect(encodeEan13('2608090001235').modules).toBe(encodeEan13('260809000123').modules);
  });

  it('draws the left half in the parity of the first digit', () => {
    // The first digit, 5, selects ABBAAB: 9, 2 and 3 are drawn from set A, and 0, 1 and 4 from set
    // B.
    const left = '0001011 0100111 0110011 0010011 0111101 0011101';
    const right = '1100110 1101100 1000010 1011100 1001110 1000100';
    expect(encodeEan13('5901234123457').modules).toBe(`101 ${left} 01010 ${right} 101`.replaceAll(' ', ''));
  });

  it('refuses what is not an EAN-13 value', () => {
    expect(() => encodeEan13('2608090001233')).toThrow('EAN-13 checksum is invalid.');
    expect(() => encodeEan13('BILL000123')).toThrow('EAN-13 requires a numeric 12/13 digit value.');
    // The leading space is refused here, whereas encodeEan13 trims its input first.
    expect(() => calculateEan13Checksum(' 260809000123')).toThrow('EAN-13 requires exactly 12 digits');
  });
});

describe('createEan13Layout', () => {
  const options = { moduleWidth: 2, barHeight: 90, textGap: 4, textHeight: 10 };

  it('places bars and digits', () => {
    const layout = createEan13Layout('260809000001', { ...options, maxWidth: 480 });

    expect(layout).toMatchObject({ width: 230, height: 110, guardBarHeight: 95, textPadding: 3, textWeight: 'NORMAL' });
    // One bar for each dark module, even where they touch: 6 in the guards, 21 in the left half
    // and 22 in the right.
    expect(layout.bars).toHaveLength(49);
    // The symbol starts at 20 with 2 per module, so the centre guard's dark modules, 46 and 48,
    // fall at 112 and 116.
    expect(layout.bars.filter((bar) => bar.height === 95).map((bar) => bar.x)).toEqual([20, 24, 112, 116, 204, 208]);
    expect(layout.digits).toEqual([
      { text: '2', x: 0, width: 20, align: 'RIGHT' },
      { text: '608090', x: 26, width: 84, align: 'CENTER' },
      { text: '000016', x: 120, width: 84, align: 'CENTER' },
    ]);
  });

  // At a width of 5, the 95 modules would take 475 of the 480 and leave too little for the
  // margins, hence 4.
  it.each([
    [undefined, 6],
    [480, 4],
    [100, 1],
  ])('narrows the modules to a maximum width of %s', (maxWidth, moduleWidth) => {
    expect(createEan13Layout('260809000001', { ...options, moduleWidth: 6, maxWidth }).moduleWidth).toBe(moduleWidth);
  });
});
