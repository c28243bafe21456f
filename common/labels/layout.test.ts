/*
 * Checks how stored template text becomes a layout and how its fields are then placed and
 * measured. Parsing either falls back to the profile's built-in layout, throws, or cleans the
 * fields one by one. Placement clamps a field into its area, whereas validation judges the box as
 * requested and throws. The cases share no state, so they can run in any order.
 */
import { describe, expect, it } from 'vitest';
import { defaultLayout } from './built-in-layouts.ts';
import { requestedFieldBox, resolveFinalLabelFieldRect, validateLayout } from './field-box.ts';
import { LABEL_PROFILES } from './label-profiles.ts';
import type { LabelField } from './layout.ts';
import { parseLayout } from './parse-layout.ts';
import { mmToDots } from './printer-dots.ts';
import { calculateQrSize } from './qr-size.ts';

describe('reading a stored layout', () => {
  it.each([undefined, '  ', ' {} ', '[]', '5', '"text"', '{"fields":{}}'])('takes the built-in one for %j', (text) => {
    for (const profile of LABEL_PROFILES) {
      expect(parseLayout(text, profile)).toEqual(defaultLayout(profile));
    }
  });

  // JSON null is refused like broken text, while other parsed values without a fields array fall
  // back.
  it.each(['null', '{fields'])('refuses %s', (text) => {
    expect(() => parseLayout(text, 'APPAREL_35X22')).toThrow('Template layout JSON is invalid.');
  });

  it('keeps what it does not know, apart from the zones of an accessories label', () => {
    const fields = [{ key: 'size', visible: true, x: 4, currencySymbol: 'RS' }];
    const text = JSON.stringify({ profileCode: 'OTHER', note: 'kept', printZones: [], fields });

    expect(parseLayout(text, 'ACCESSORIES_60X12')).toEqual({ profileCode: 'ACCESSORIES_60X12', note: 'kept', fields });
    expect(parseLayout(text, 'APPAREL_35X22')).toHaveProperty('printZones');
    // An empty array still counts as a stored layout, so no built-in fields appear.
    expect(parseLayout('{"fields":[]}', 'APPAREL_35X22').fields).toEqual([]);
  });

  it('reads numbers as numbers and drops members that hold anything else', () => {
    // Number('') would be 0, so the empty height must be dropped before conversion.
    const field = { key: 'size', x: '12.4', y: '0^XZ', width: null, height: '', fontName: 'Z', visible: 'yes' };
    const { fields } = parseLayout(JSON.stringify({ fields: [field, null, 'text'] }), 'APPAREL_35X22');
    expect(fields).toStrictEqual([{ key: 'size', x: 12 }]);
  });
});

describe('field boxes', () => {
  // The area is 279 dots wide: x 300 is clamped to 278, which leaves one dot.
  it.each<[LabelField, number, number]>([
    [{ key: 'size', x: 275, width: 10 }, 275, 4],
    [{ key: 'size', x: 300, width: 10 }, 278, 1],
    [{ key: 'size', x: -5, width: 10 }, 0, 10],
    [{ key: 'shopName', x: 6, fontWidth: 16 }, 6, 273],
    [{ key: 'sellingPrice', x: 165 }, 165, 114],
    [{ key: 'barcode', x: 6, barcodeHeight: 45 }, 6, 45],
  ])('places %j at x %i, %i dots wide', (field, x, width) => {
    expect(resolveFinalLabelFieldRect(field, 279, 176)).toMatchObject({ id: field.key, x, width });
  });

  it('names every visible field that leaves the label', () => {
    // Touching the edge is allowed: 464 plus the default 16 is exactly 480. The barcode's default
    // 40 dots from y 57 end at 97, past 96.
    const fields = [
      { key: 'productName', visible: true, x: 470, width: 20 },
      { key: 'color', visible: false, x: 470, width: 20 },
      { key: 'size', visible: true, x: 0, width: 480 },
      { key: 'shopName', visible: true, x: 464 },
      { key: 'barcode', visible: true, y: 57 },
    ];
    const label = { labelWidthDots: 480, labelHeightDots: 96 };

    expect(() => validateLayout({ profileCode: 'ACCESSORIES_60X12', fields }, label)).toThrow(
      new Error('productName: Object extends outside the label. barcode: Object extends outside the label.'),
    );
    expect(requestedFieldBox({ key: 'shopName' })).toEqual({ x: 0, y: 0, width: 16, height: 16 });
  });
});

it('rounds half dots toward positive infinity', () => {
  // toEqual tells 0 from -0, so -0.2 must give a plain zero.
  expect([10.5, -10.5, -0.2].map((dots) => mmToDots(dots, 25.4))).toEqual([11, -10, 0]);
});

// Twelve digits count as twelve bytes, and each rupee sign as three in UTF-8. Counts include eight
// modules beyond the symbol: 185 is the largest, 177, plus 8.
it.each([
  ['000000000123', 'M', 29],
  ['000000000123', 'Q', 33],
  ['₹₹₹', 'H', 33],
  ['7'.repeat(3000), 'L', 185],
] as const)('sizes a QR symbol by the bytes of its value (case %#)', (value, errorCorrection, modules) => {
  const box = { preferredModuleSize: 3, widthDots: 100, heightDots: 100, autoFit: true };
  expect(calculateQrSize({ value, errorCorrection, ...box }).modules).toBe(modules);
});
