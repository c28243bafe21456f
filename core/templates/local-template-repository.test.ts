/*
 * Exercises the template repository against a real store file and database. Some steps go through
 * the shop's bridge, as requests with checks and replies, and others call the repository directly.
 * The results are compared in two places, the records in the store file and the projected rows in
 * the tables. Restarting the shop is what runs the reconciling of both, so many tests damage or
 * change one side, restart, and look at the other.
 */
import fs from 'node:fs';
import path from 'node:path';
import { describe, expect, it, vi } from 'vitest';
import type { LabelTemplateRow } from '#common/templates/label-template-row';
import type { LabelTemplate } from '#common/templates/template';
import { execute, queryOne, queryValue } from '#core/database/connection';
import { configureReceipts } from '#tests/support/receipts';
import { useShop } from '#tests/support/shop';
import { defaultRowNames, storedTemplateState } from '#tests/support/templates';
import { LocalTemplateRepository } from './local-template-repository.ts';
import type { TemplateStore } from './template-store.ts';

const SUPPLIED_STANDARD = 'ORMIDA_STANDARD_BILL_DEFAULT';
/**
 * The first default for STANDARD_COMBINED. Unlike the supplied standard bill above, it can be
 * renamed, redesigned and deleted.
 */
const STANDARD = 'BILL_80MM_STANDARD';
const APPAREL = 'template-apparel';
/**
 * The order matters as well: one test compares these values with the default templates in the
 * order in which the store lists them.
 */
const FIRST_DEFAULTS = {
  LABEL: 'Label 35 × 22',
  STANDARD_COMBINED: 'Standard Template',
  BILL_UNPAID: 'Billing Bill',
  PAYMENT_TOKEN: 'Cashier Bill',
  PAYMENT_RECEIPT: 'Final Paid Receipt',
  EXCHANGE_RECEIPT: 'Exchange Bill',
};

const shop = useShop();
const store = () => LocalTemplateRepository.getInstance();
const labelRow = (id: string) => queryOne<LabelTemplateRow>('SELECT * FROM barcode_templates WHERE id = ?', [id]);
/**
 * A missing row yields the text null and so the value null, which lets a test tell an absent row
 * from an empty design.
 */
const projectedDesign = (id: string): unknown =>
  JSON.parse(queryValue<string>('SELECT settings_json FROM receipt_templates WHERE id = ?', [id]) ?? 'null');

/**
 * Changes the file without going through the repository, so neither its checks nor the tables take
 * part.
 */
function editStoreFile(edit: (content: TemplateStore) => void): void {
  const content: TemplateStore = JSON.parse(fs.readFileSync(store().getPath(), 'utf8'));
  edit(content);
  fs.writeFileSync(store().getPath(), JSON.stringify(content));
}

/**
 * Starts from the current default label, so every member that is not in the changes, including its
 * code, is shared with that label. Saving writes the store file alone; restoring the projection
 * then brings the rows up to date.
 */
function saveLabel(changes: Partial<LabelTemplate>): void {
  const base = store().getDefault('LABEL');
  if (base) store().save({ ...base, ...changes });
  store().restoreBusinessProjection();
}

it("takes over a label design of another computer's backup once it is used", async () => {
  // Drops the record but leaves the row in barcode_templates, which is the state that a restored
  // backup of another computer produces.
  const forget = () =>
    editStoreFile((content) => (content.templates = content.templates.filter(({ id }) => id !== 'TAG')));
  saveLabel({ id: 'TAG', name: 'Sale Tag', code: 'SALE_TAG', source: 'SHOP', isDefault: false });
  forget();
  await shop.restart();
  // The restart alone does not bring the label back, because a store that has already been
  // migrated does not take over the tables again.
  expect(store().get('TAG')).toBeNull();
  // Setting the default, duplicating and deleting each fetch the row into the store first, so the
  // label is forgotten again before each of them.
  store().setDefault('LABEL', 'TAG');
  expect(store().getDefault('LABEL')?.name).toBe('Sale Tag');
  forget();
  expect(store().duplicate('TAG').name).toBe('Sale Tag - Copy');
  forget();
  store().delete('TAG');
  // Deleting keeps the record and only changes its status, so it can still be read. An id found in
  // neither the store nor the table is refused.
  expect(store().get('TAG')?.status).toBe('INACTIVE');
  expect(() => store().delete('NONE')).toThrow('Template not found.');
});

describe('opening the database', () => {
  it('gives a new shop its defaults, in the file and in the tables, and a second start changes nothing', async () => {
    expect(defaultRowNames()).toEqual(FIRST_DEFAULTS);
    const templates = store().list();
    expect(templates.filter(({ isDefault }) => isDefault).map(({ name }) => name)).toEqual(
      Object.values(FIRST_DEFAULTS),
    );
    expect(templates.filter(({ source }) => source === 'SYSTEM').map(({ name }) => name)).toEqual([
      'Label 35 × 22',
      'Label 60 × 12',
      'Standard Bill',
      'Exchange Bill',
    ]);
    // The shop's standard bill and the supplied one differ in their projected design: only the
    // first carries a barcode width.
    expect(projectedDesign(STANDARD)).toMatchObject({ elementStyles: { barcode: { barcodeWidth: 300 } } });
    expect(projectedDesign(SUPPLIED_STANDARD)).not.toHaveProperty('elementStyles.barcode.barcodeWidth');

    const first = storedTemplateState();
    await shop.restart();
    expect(storedTemplateState()).toEqual(first);
  });

  it('styles the role bills after the chosen standard, and each keeps what it shows', async () => {
    const { templates } = shop.bridge;
    const festival = await templates.duplicate({ id: SUPPLIED_STANDARD, name: 'Festival' });
    // The two styles test opposite cases: nameValue is shown here but hidden on the cashier bill,
    // and CODE39 is a barcode type that does not survive the projection.
    const elementStyles = { nameValue: { visible: true, fontSize: 9 }, barcode: { barcodeType: 'CODE39' } };
    await templates.updateBillDesign({
      id: festival.id,
      design: { ...festival.design, itemFontSize: 14, elementStyles },
    });
    await templates.setDefault({ type: 'BILL', id: festival.id });
    await shop.restart();

    // Each bill takes the font size 14 from Festival but keeps its own paymentMethod. The version
    // stays 1, so this styling does not count as a change of the stored template.
    for (const id of ['BILL_80MM_UNPAID', 'BILL_80MM_PAYMENT_TOKEN', 'BILL_80MM_EXCHANGE']) {
      expect(projectedDesign(id)).toMatchObject({ itemFontSize: 14, paymentMethod: false });
      expect(store().get(id)?.version).toBe(1);
    }
    // Styles are merged member by member: the font size 9 comes from Festival, while visible stays
    // false as the cashier bill has it.
    expect(projectedDesign('BILL_80MM_PAYMENT_TOKEN')).toMatchObject({
      itemTable: false,
      policyText: 'PAY AT CASH COUNTER',
      elementStyles: { nameValue: { visible: false, fontSize: 9 } },
    });
    expect(projectedDesign(festival.id)).toMatchObject({ elementStyles: { barcode: { barcodeType: 'EAN13' } } });
    // The paid receipt does not take part in the styling, so it gets no item font size.
    expect(projectedDesign('BILL_80MM_PAYMENT')).not.toHaveProperty('itemFontSize');
  });

  it("gives the built-in bills of an older store legible sizes, and leaves the shop's sizes and copies", async () => {
    const copy = await shop.bridge.templates.duplicate({ id: STANDARD, name: 'Festival' });
    // This design replaces the former one whole, so any size added at the restart would show up in
    // the exact comparison below.
    await shop.bridge.templates.updateBillDesign({ id: copy.id, design: { total: true } });
    await shop.bridge.templates.updateBillDesign({ id: STANDARD, design: { shopNameFontSize: 20 } });
    await shop.restart();
    // The size 20 that the shop chose is kept, and the size it left out is filled in with 32.
    expect(projectedDesign(STANDARD)).toMatchObject({ shopNameFontSize: 20, grandTotalFontSize: 32 });
    expect(projectedDesign(copy.id)).toEqual({ total: true });
  });

  it("moves a role from a supplied default to the shop's newest template", async () => {
    // Only the date is faked, so real timers keep running. One second ahead makes the copy newer
    // than the templates created at the start.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 1000 });
    await shop.bridge.templates.duplicate({ id: STANDARD, name: 'Newest' });
    await shop.bridge.templates.setDefault({ type: 'BILL', id: SUPPLIED_STANDARD });
    // The supplied bill does become the default at first; the role moves only with the restart.
    expect(defaultRowNames().STANDARD_COMBINED).toBe('Standard Bill');
    await shop.restart();
    expect(defaultRowNames().STANDARD_COMBINED).toBe('Newest');
  });

  it('gives an older store the built-in bills as supplied ones, and retires the obsolete rows', async () => {
    // Leaves a store without bills and a row under an obsolete id, as two separate traces of an
    // older installation.
    editStoreFile((content) => (content.templates = content.templates.filter(({ type }) => type === 'LABEL')));
    execute(`UPDATE receipt_templates SET id = 'BILL_80MM_PAID' WHERE id = 'BILL_80MM_PAYMENT'`);
    await shop.restart();
    expect(
      store()
        .list('BILL')
        .map(({ name, source }) => `${source} ${name}`),
    ).toEqual(['Standard Bill', 'Billing Bill', 'Cashier Bill', 'Exchange Bill'].map((name) => `SYSTEM ${name}`));
    expect(projectedDesign('BILL_80MM_PAID')).toBeNull();

    // Only the built-in bill changes hands, and without a new version. The same call on the
    // supplied standard bill does nothing, because its id is not a built-in one.
    store().makeBuiltInBillEditable(STANDARD);
    expect(store().get(STANDARD)).toMatchObject({ source: 'SHOP', version: 1 });
    await shop.restart();
    store().makeBuiltInBillEditable(SUPPLIED_STANDARD);
    expect(store().get(SUPPLIED_STANDARD)?.source).toBe('SYSTEM');
  });

  it('writes the store over a new database', async () => {
    const label = await shop.bridge.templates.duplicate({ id: APPAREL, name: 'Sale Tag' });
    await shop.bridge.templates.setDefault({ type: 'LABEL', id: label.id });
    // The path has to be asked for while the shop still runs. The store file survives the removal
    // of the folder, and the rows are rebuilt from it.
    const { databasePath } = await shop.bridge.database.getStatus();
    await shop.stop();
    fs.rmSync(path.dirname(databasePath), { recursive: true });
    await shop.start();
    expect(defaultRowNames()).toEqual({ ...FIRST_DEFAULTS, LABEL: 'Sale Tag' });
  });

  // The three cases fail at different stages: text that is no longer JSON, JSON of an unknown
  // version, and the right version without its templates. The second replacement only hits if the
  // file has a space after the colon.
  it.each<[string, (text: string) => string]>([
    ['cut in half', (text) => text.slice(0, text.length / 2)],
    ['of another version', (text) => text.replace('"formatVersion": 1', '"formatVersion": 2')],
    ['without its list', () => '{"formatVersion":1,"defaults":{}}'],
  ])('keeps a store file %s aside and recovers from the tables', async (_, damage) => {
    const festival = await shop.bridge.templates.duplicate({ id: STANDARD, name: 'Festival' });
    await shop.bridge.templates.setDefault({ type: 'BILL', id: festival.id });
    const file = store().getPath();
    const damaged = damage(fs.readFileSync(file, 'utf8'));
    fs.writeFileSync(file, damaged);

    expect(await shop.restart()).toBe('RUNNING');
    const kept = fs.globSync(`${file}.unreadable-*`);
    // Exactly one file is set aside, and it holds the damaged text unchanged.
    expect(kept.map((name) => fs.readFileSync(name, 'utf8'))).toEqual([damaged]);
    expect(store().getDefault('BILL')).toMatchObject({ id: festival.id, source: 'SHOP' });
    expect(defaultRowNames()).toEqual({ ...FIRST_DEFAULTS, STANDARD_COMBINED: 'Festival' });
  });
});

describe('changing templates', () => {
  it('saves nothing while the store file cannot be read', async () => {
    const file = store().getPath();
    const before = fs.readFileSync(file, 'utf8');
    // A failed read is not a damaged file. Treating it as one would move a good store aside and
    // rebuild it from the tables.
    const unreadable = Object.assign(new Error('EIO: i/o error, read'), { code: 'EIO' });
    const reading = vi.spyOn(fs, 'readFileSync').mockImplementation(() => {
      throw unreadable;
    });
    expect(() => store().duplicate(STANDARD, 'Festival')).toThrow('EIO');
    expect(() => store().setDefault('BILL', STANDARD)).toThrow('EIO');
    // The real function must be back before the next line, which reads through the same fs method.
    reading.mockRestore();
    expect(fs.readFileSync(file, 'utf8')).toBe(before);
    expect(fs.globSync(`${file}.unreadable-*`)).toEqual([]);
  });

  it('refuses a bad request with its reason and writes nothing', async () => {
    const before = storedTemplateState();
    const { templates } = shop.bridge;
    const redesign = (design: Record<string, unknown>) => templates.updateBillDesign({ id: STANDARD, design });
    // The requests start while this list is built and are awaited together below. Expected
    // messages match as a part of the real one, so some are shortened. JSON.parse passes values
    // that the parameter types would not allow.
    const refusals: [Promise<unknown>, string][] = [
      [templates.rename({ id: APPAREL, name: 'Mine' }), 'Ormida SYSTEM templates cannot be renamed.'],
      [templates.rename({ id: 'template-accessories', name: 'Mine' }), 'Active template not found.'],
      [templates.rename({ id: STANDARD, name: ' ' }), 'Template name is required.'],
      [templates.rename({ id: STANDARD, name: 'x'.repeat(201) }), 'Template identity or name is invalid.'],
      [templates.rename({ id: STANDARD, name: 'cashier BILL' }), 'A template with this name already exists.'],
      [templates.duplicate({ id: STANDARD, name: 'standard template' }), 'A template with this name already exists.'],
      [templates.duplicate(JSON.parse('[]')), 'A valid template request is required.'],
      [templates.delete(APPAREL), 'Ormida SYSTEM templates cannot be deleted.'],
      [templates.delete('BILL_80MM_PAYMENT_TOKEN'), 'This is the only template for its kind of bill.'],
      [templates.assignBillRole({ id: 'BILL_80MM_UNPAID', role: 'BILL_COPY' }), 'This is the only template'],
      [templates.delete('nothing'), 'Template not found.'],
      [templates.setDefault({ type: 'LABEL', id: STANDARD }), 'Active template not found.'],
      [templates.list(JSON.parse('"RECEIPT"')), 'Template type is invalid.'],
      [templates.assignBillRole({ id: SUPPLIED_STANDARD, role: 'BILL_COPY' }), 'before changing its scenario.'],
      [templates.assignBillRole({ id: STANDARD, role: JSON.parse('"DEFAULT_BILL"') }), 'scenario is invalid.'],
      [templates.updateBillDesign({ id: SUPPLIED_STANDARD, design: {} }), 'Duplicate it before redesigning.'],
      [redesign(JSON.parse('[]')), 'Bill template design is invalid.'],
      [redesign({ notes: [{ text: '<SCRIPT>' }] }), 'Template contains unsafe executable content.'],
      [redesign({ text: 'x'.repeat(10_001) }), 'Template contains an oversized text value.'],
      [redesign({ texts: Array(11).fill('x'.repeat(10_000)) }), 'Template design exceeds the supported size.'],
      [redesign({ list: [Array(2000).fill(0)] }), 'Template contains too many elements.'],
    ];
    await Promise.all(refusals.map(([request, reason]) => expect(request).rejects.toThrow(reason)));
    // One comparison after all the refusals is enough, since a single write by any of them would
    // show here.
    expect(storedTemplateState()).toEqual(before);
    // The limit lies just above this design: 2000 zeros in one list pass, while the same zeros
    // inside a further list, one element more, were refused. Version 2 also shows that no refused
    // redesign was counted.
    await expect(redesign({ list: Array(2000).fill(0) })).resolves.toMatchObject({ version: 2 });
  });

  it('traces every copy back to its supplied template', async () => {
    const copy = await shop.bridge.templates.duplicate({ id: APPAREL });
    expect(copy).toMatchObject({ name: 'Label 35 × 22 - Copy', source: 'SHOP', isDefault: false });
    // The origin is passed on from the first copy, so a copy of a copy names the supplied label
    // and not the copy in between. The code is trimmed.
    const second = await shop.bridge.templates.duplicate({ id: copy.id, name: 'Second', code: ' TAG ' });
    expect(second).toMatchObject({ basedOnTemplateId: APPAREL, basedOnVersion: 1, code: 'TAG' });
  });

  it('keeps one default for each role', async () => {
    const { templates } = shop.bridge;
    const slip = await templates.duplicate({ id: 'BILL_80MM_UNPAID', name: 'Slip' });
    // The reply is the default of the type, which for bills means STANDARD_COMBINED, and not the
    // slip that has just become the default for BILL_UNPAID.
    expect(await templates.setDefault({ type: 'BILL', id: slip.id })).toMatchObject({ id: STANDARD });
    expect(defaultRowNames()).toEqual({ ...FIRST_DEFAULTS, BILL_UNPAID: 'Slip' });

    // A default that changes its role stays a default, now of the new role, and the role it leaves
    // falls back to its earlier bill.
    const moved = await templates.assignBillRole({ id: slip.id, role: 'EXCHANGE_RECEIPT' });
    expect(moved).toMatchObject({ purpose: 'EXCHANGE', version: 2, isDefault: true });
    expect(defaultRowNames()).toEqual({ ...FIRST_DEFAULTS, EXCHANGE_RECEIPT: 'Slip' });

    await templates.delete(slip.id);
    expect(defaultRowNames()).toEqual(FIRST_DEFAULTS);
  });

  it('prints with the supplied bill once the default is deleted, and the printers can still be saved', async () => {
    await shop.bridge.templates.delete(STANDARD);
    expect(defaultRowNames().STANDARD_COMBINED).toBe('Standard Bill');
    expect(configureReceipts({ copies: 2 }).receiptSettings.copies).toBe(2);
  });

  it('fits label rows to the table while the records keep their own values', () => {
    saveLabel({ id: 'a-12345678' });
    saveLabel({ id: 'b-12345678' });
    saveLabel({ id: '---' });
    saveLabel({ id: 'unknown', labelProfile: 'POSTER' });
    saveLabel({ id: 'ring', code: undefined, labelProfile: 'ACCESSORIES_60X12', dpi: 300, design: { printZones: [] } });

    // The first two ids share their last eight characters, so the second code gets _1 to stay
    // unique. The id --- has no letter or digit to use and ends in SYSTEM. A label with an unknown
    // profile gets no row.
    expect(['a-12345678', 'b-12345678', '---', 'unknown'].map((id) => labelRow(id)?.template_code)).toEqual([
      'APPAREL_35X22_OD_12345678',
      'APPAREL_35X22_OD_12345678_1',
      'APPAREL_35X22_OD_SYSTEM',
      undefined,
    ]);
    // The row takes its width of 60 from the profile, while the record below keeps the 35 copied
    // from the default label.
    expect(labelRow('ring')).toMatchObject({
      template_code: 'LABEL_TEMPLATE',
      label_width: 60,
      dpi: 300,
      layout_json: '{"profileCode":"ACCESSORIES_60X12"}',
      is_default: 0,
    });
    expect(store().get('ring')).toMatchObject({ width: 35, dpi: 300 });
  });

  it('follows rows that their writers changed, replacing the record whole', async () => {
    const copy = await shop.bridge.templates.duplicate({ id: APPAREL });
    // Returns a function so that it can be handed to toThrow. The changed row is only passed to
    // the repository and is not written to the table here.
    const mirror = (id: string, changes: Partial<LabelTemplateRow>) => () => {
      const row = labelRow(id);
      if (row) store().syncLabelRow({ ...row, ...changes });
    };
    mirror(copy.id, { template_name: 'Edited' })();
    expect(store().get(copy.id)).toMatchObject({ name: 'Edited', version: 2, createdAt: copy.createdAt });
    // A row does not carry the origin of a copy, so that is lost, while the creation time is kept
    // and the version is raised.
    expect(store().get(copy.id)).not.toHaveProperty('basedOnTemplateId');
    expect(mirror(copy.id, { layout_json: '[]' })).toThrow('Template design is invalid.');
    // Even an unchanged row of a supplied label is refused.
    expect(mirror(APPAREL, {})).toThrow('Ormida SYSTEM templates are read-only. Create a customized copy instead.');
  });

  it("erases the shop's own templates with their rows, and the supplied ones take over", async () => {
    const label = await shop.bridge.templates.duplicate({ id: APPAREL });
    await shop.bridge.templates.setDefault({ type: 'LABEL', id: label.id });
    // One is the copy made above; the other was in the new shop's store from the start.
    expect(store().countShopTemplates('LABEL')).toBe(2);
    expect(store().eraseShopTemplates(['LABEL'])).toBe(2);
    expect(labelRow(label.id)).toBeUndefined();
    expect(defaultRowNames()).toEqual(FIRST_DEFAULTS);

    // Built-in bills count only once the shop has changed them, so a new shop has none although
    // its standard bill can be edited.
    expect(store().countShopTemplates('BILL')).toBe(0);
    const standardDesign = store().get(STANDARD)?.design;
    store().updateBillDesign('BILL_80MM_PAYMENT_TOKEN', {});
    store().updateBillDesign(STANDARD, {});
    await shop.bridge.templates.duplicate({ id: 'BILL_80MM_UNPAID' });
    // Two redesigned built-in bills and one copy make three.
    expect(store().eraseShopTemplates(['BILL'])).toBe(3);
    expect(defaultRowNames()).toEqual(FIRST_DEFAULTS);
    // The design is back as it was before it was emptied, and saving it again shows that the bill
    // still accepts changes.
    expect(store().updateBillDesign(STANDARD, store().get(STANDARD)?.design ?? {}).design).toEqual(standardDesign);
    expect(store().getBillRoleDefault('PAYMENT_TOKEN')?.design).toMatchObject({ policyText: 'PAY AT CASH COUNTER' });
  });
});
