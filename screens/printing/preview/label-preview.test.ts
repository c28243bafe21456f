/*
 * Checks the preview's geometry with plain numbers and no rendered component. Most cases use the
 * 35 by 22 mm label at 203 dpi, which comes to 280 dots across, and pass small printer objects
 * straight to the functions.
 */
import { describe, expect, it } from 'vitest';
import { draggedPosition, labelDots, labelSurface, rowGeometry } from './label-geometry';
import { longestRoom, sampleData } from './sample-content';

const APPAREL = { label_width: 35, label_height: 22, dpi: 203, label_profile: 'APPAREL_35X22' };

describe('label preview', () => {
  it('places the labels of a row by pitch and offsets', () => {
    const printer = {
      column_count: 3,
      column_pitch_mm: 37,
      left_offset_mm: 1,
      column_offsets_json: '[{},{"xMm":0.5}]',
    };
    // The corners are 1, then 1 + 37 + 0.5 = 38.5, then 1 + 74 = 75. A column without an entry in
    // the JSON gets no offset of its own.
    expect(rowGeometry(APPAREL, printer, false).labels.map(({ corner }) => corner.x)).toEqual([1, 38.5, 75]);
    expect(rowGeometry(APPAREL, { column_offsets_json: '{' }, false).media).toEqual({ width: 105, height: 22 });
    expect(rowGeometry({ ...APPAREL, label_profile: 'ACCESSORIES_60X12' }, printer, false).labels).toHaveLength(1);
  });

  it('leaves the last label only what a narrow printer can reach of it', () => {
    const { labels } = rowGeometry(APPAREL, { column_count: 3, column_pitch_mm: 37, media_width_mm: 104 }, false);
    // The third label starts at 74 mm, so 104 mm of media leave it 30 mm, or 240 dots.
    const widths = labels.map(({ mediaLeft }) => labelSurface(APPAREL, 203, mediaLeft).width);
    expect(widths).toEqual([280, 280, 240]);
  });

  it.each([
    ['productName', 60, 34],
    ['productName', 22, 17],
    ['variant', 60, 34],
  ])('frames a %s of two lines and at most %i characters %i dots high', (key, maxCharacters, height) => {
    const field = { key, x: 8, width: 272, fontWidth: 17, fontHeight: 17, lineLimit: 2, maxCharacters };
    expect(longestRoom(field, sampleData([], 'Meera'), labelSurface(APPAREL, 203, 35)).height).toBe(height);
  });

  it.each([
    [
      { x: 40, y: 20 },
      { x: 30, y: 20 },
    ],
    [
      { x: 9000, y: -9000 },
      { x: 180, y: 0 },
    ],
  ])('turns a drag of %j pixels into dots inside the label', (travel, position) => {
    const field = { key: 'sku', x: 10, y: 10, width: 100 };
    // The label is shown at 2 pixels a dot, so 40 pixels move x from 10 to 30. The far drag stops
    // at 280 - 100 = 180 and at 0.
    expect(draggedPosition(field, travel, { width: 560, height: 352 }, labelDots(APPAREL))).toEqual(position);
  });
});
