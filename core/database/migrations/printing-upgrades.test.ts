/*
 * Takes databases from an older schema version up to 86 or 88 and checks what becomes of the
 * printers, templates, barcodes and print jobs stored in them. Each test stops at a chosen
 * version, adds or alters rows through the shared `schema` helper, migrates on and compares what
 * the tables then hold. Rows must go in between the two migrations, or the steps under test would
 * not see them. Many expectations list a whole table, so stray rows would break them.
 */
import { describe, expect, it } from 'vitest';
import { useSchema } from '#tests/support/schema';

const schema = useSchema();

const APPAREL_PAPER = { paper_width: 35, paper_height: 22, dpi: 203 };
const NO_OFFSET = { xMm: 0, yMm: 0 };

describe('printers', () => {
  it('of the first release get their defaults and a calibration for each label stock', () => {
    schema.migrateTo(14);
    // Both printers claim to be the default and `second` is inserted first, so the expected
    // `first` cannot come from taking the earliest row.
    schema.add('printer_profiles', { id: 'second', is_default: 1, ...APPAREL_PAPER });
    schema.add('printer_profiles', { id: 'first', is_default: 1, ...APPAREL_PAPER });
    schema.migrateTo(86);

    expect(schema.values('SELECT printer_id FROM printer_profile_defaults')).toEqual(['first', 'first']);
    expect(schema.values('SELECT default_label_printer_id FROM central_print_settings')).toEqual(['first']);
    const head = { dpi: 203, printSpeed: 3, darkness: 15, boundaryToleranceDots: 2, leftOffsetMm: 0, topOffsetMm: 0 };
    const media = { mediaTracking: 'GAP', trackingMode: 'GAP', gapMm: 2, verticalGapMm: 2 };
    // The derived sizes follow from label and gap. A row takes 22 + 2 = 24 mm or 12 + 2 = 14 mm, a
    // column 35 + 2 = 37 mm, and three columns with two gaps between them need 3 * 35 + 2 * 2 =
    // 109 mm of media.
    expect(schema.json(`SELECT profile_calibrations_json FROM printer_profiles WHERE id = 'first'`)).toEqual([
      {
        APPAREL_35X22: {
          ...head,
          ...media,
          ...{ paperWidth: 35, labelWidthMm: 35, paperHeight: 22, labelHeightMm: 22, rowFeedMm: 24, rowPitchMm: 24 },
          ...{ mediaWidthMm: 109, columnCount: 3, columns: 3, columnPitchMm: 37, horizontalGapMm: 2 },
          columnOffsets: [NO_OFFSET, NO_OFFSET, NO_OFFSET],
        },
        ACCESSORIES_60X12: {
          ...head,
          ...media,
          ...{ paperWidth: 60, labelWidthMm: 60, paperHeight: 12, labelHeightMm: 12, rowFeedMm: 14, rowPitchMm: 14 },
          ...{ mediaWidthMm: 60, columnCount: 1, columns: 1, columnPitchMm: 60, horizontalGapMm: 0 },
          columnOffsets: [NO_OFFSET],
        },
      },
    ]);
  });

  it('keep their own calibration, and only a label printer becomes a default', () => {
    schema.migrateTo(26);
    // `MARK` has to come out as `NOTCH`, with a row pitch of 22 + 3 = 25 from the stored gap.
    // Darkness 0 is a real setting and must not be replaced as if it were missing. Continuous
    // stock has no gap, so its row feed becomes the label height, 12, in place of the stored 9.
    // `OTHER` must pass through unchanged.
    const calibrations = {
      APPAREL_35X22: { mediaTracking: 'MARK', verticalGapMm: 3, darkness: 0 },
      ACCESSORIES_60X12: { mediaTracking: 'CONTINUOUS', rowFeedMm: 9 },
      OTHER: { dpi: 300 },
    };
    const unassigned = { compatible_profiles: '[]', profile_calibrations_json: JSON.stringify(calibrations) };
    // This printer is added first and its name sorts before `Back office`, so choosing by either
    // order would pick it instead of `labels`.
    schema.add('printer_profiles', { id: 'receipts', printer_name: 'A receipt and label printer', ...unassigned });
    schema.add('printer_profiles', { id: 'labels', printer_name: 'Back office', ...unassigned });
    // `{` is not valid JSON. The upgrade must carry on and give this printer the usual
    // calibration, seen below as a row pitch of 22 + 2 = 24.
    schema.add('printer_profiles', { id: 'unreadable', is_active: 0, profile_calibrations_json: '{' });
    schema.migrateTo(86);

    expect(schema.values('SELECT printer_id FROM printer_profile_defaults')).toEqual(['labels', 'labels']);
    expect(
      schema.json(`SELECT profile_calibrations_json FROM printer_profiles WHERE id <> 'receipts' ORDER BY id`),
    ).toMatchObject([
      {
        APPAREL_35X22: { mediaTracking: 'NOTCH', trackingMode: 'NOTCH', rowPitchMm: 25, darkness: 0 },
        ACCESSORIES_60X12: { trackingMode: 'CONTINUOUS', rowFeedMm: 12 },
        OTHER: { dpi: 300 },
      },
      { APPAREL_35X22: { rowPitchMm: 24 } },
    ]);
  });

  it('take over the single receipt settings row, and print the logo once the shop has one', () => {
    schema.migrateTo(34);
    schema.add('printer_profiles', { id: 'till' });
    schema.add('shop_profiles', { logo_path: 'logo.png' });
    // An UPDATE is enough, because the migrations up to 34 have already created the settings row.
    schema.database.exec(`UPDATE receipt_printer_settings SET printer_id = 'till', footer_text = 'Visit again'`);
    schema.migrateTo(86);

    expect(schema.rows('SELECT * FROM receipt_printer_profile_settings')).toMatchObject([
      { printer_id: 'till', footer_text: 'Visit again', print_logo: 1, bottom_feed_before_cut_px: 24 },
    ]);
    // The logo is switched on only in the settings kept per printer; the old single row stays at
    // 0.
    expect(schema.values('SELECT print_logo FROM receipt_printer_settings')).toEqual([0]);
  });
});

describe('templates', () => {
  it("carry the shop's own bill design into every supplied bill", () => {
    schema.migrateTo(45);
    const design = { phone: false, elementStyles: { address: { fontSize: 9 } } };
    schema.database.prepare(`UPDATE receipt_templates SET settings_json = ?`).run(JSON.stringify(design));
    // This bill counts as the one changed last, since 9e12 milliseconds lies far in the future.
    // All four templates must still end with `design`, so the default template has to win over the
    // later change, and no `phone: true` may remain.
    schema.add('receipt_templates', { purpose: 'SALES_BILL', settings_json: '{"phone":true}', updated_at: 9e12 });
    schema.migrateTo(86);

    expect(schema.json('SELECT settings_json FROM receipt_templates')).toMatchObject(Array(4).fill(design));
  });

  it('leave a label layout alone that cannot be read', () => {
    schema.migrateTo(16);
    schema.database.exec(`UPDATE barcode_templates SET layout_json = 'damaged'`);
    schema.migrateTo(86);

    // The comparison is on the exact text: `damaged` has to survive character for character, and
    // the key order of the other layout counts too.
    expect(
      schema.values(`SELECT layout_json FROM barcode_templates WHERE id NOT LIKE '%two-zone' ORDER BY id`),
    ).toEqual(['{"fields":[],"profileCode":"ACCESSORIES_60X12"}', 'damaged']);
  });

  it.each([
    [22, 'label_profiles', 'Accessories 60 x 12 mm label profile is missing.'],
    [59, 'receipt_templates', 'Standard receipt template is missing.'],
  ])('stop the upgrade after version %i when %s has lost its rows', (version, table, message) => {
    schema.migrateTo(version);
    schema.database.exec(`DELETE FROM ${table}`);

    expect(() => schema.migrateTo(86)).toThrow(message);
    // The highest recorded version is still the starting one, so a failed step must not be entered
    // as done.
    expect(schema.values('SELECT MAX(version) FROM schema_migrations')).toEqual([version]);
  });
});

describe('labels', () => {
  it('of a shared barcode that was voided are in use again, and a repriced unit keeps one corrected label', () => {
    // Stopping at 87 leaves step 88 as the only one that these rows pass through.
    schema.migrateTo(87);
    const master = schema.add('masters', { master_type: 'CATEGORY' });
    const masters = { category_id: master, unit_id: master };
    const product_id = schema.add('products', { ...masters, product_type: 'VARIANT', barcode_mode: 'PER_SKU' });
    for (const size of ['M', 'L']) {
      schema.add('product_skus', { id: size, product_id, model_name: size, barcode_value: size });
      schema.add('product_items', { id: `now ${size}`, product_id, product_sku_id: size });
    }
    // The voided barcode `M` hangs on the item of size L, although it is the barcode of SKU `M`.
    // After the upgrade it must be active, primary and attached to `now M`.
    schema.add('barcodes', { barcode: 'M', product_item_id: 'now L', status: 'VOID' });
    const correction = { product_item_id: 'now M', status: 'PENDING', reprint_reason: 'PRICE_OR_ITEM_CORRECTION' };
    schema.add('barcode_print_jobs', correction);
    schema.add('barcode_print_jobs', correction);
    schema.migrateTo(88);

    expect(schema.rows('SELECT product_item_id, status, is_primary FROM barcodes')).toEqual([
      { product_item_id: 'now M', status: 'ACTIVE', is_primary: 1 },
    ]);
    // Of two identical pending corrections the earlier is cancelled and the later kept; ordering
    // by rowid shows which is which.
    expect(schema.values('SELECT status FROM barcode_print_jobs ORDER BY rowid')).toEqual(['CANCELLED', 'PENDING']);
  });
});
