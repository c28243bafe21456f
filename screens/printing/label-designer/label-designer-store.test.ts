/*
 * Drives the designer's store through a window on the shop's bridge and checks the outcome both in
 * the store and in the template row that the label service holds. A helper saves a template, opens
 * it and hands back a reader that fetches the row anew on each call, so a test sees what a save
 * really wrote. Changes made "meanwhile" go straight to the label service, behind the store's
 * back. Where a save asks a question, the test leaves the save pending, waits for the box, answers
 * it and only then awaits the save.
 */
import { openWindow } from '#tests/support/screens';
import { describe, expect, it, vi } from 'vitest';
import type { LabelField } from '#common/labels/layout';
import type { LabelTemplateInput } from '#common/labels/template-records';
import { labelService } from '#tests/support/printers';
import { useShop } from '#tests/support/shop';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { APPAREL } from '../context/label-rows';
import { FIELD_KEYS } from './label-objects';
import { LabelDesignerStore } from './label-designer-store';
import { templateInputOf } from './stored-layout';
import { testPrintError } from './test-print-messages';

const ACCESSORIES = 'ACCESSORIES_60X12';
const shop = useShop();

type Stock = Pick<LabelTemplateInput, 'labelProfile' | 'labelWidth' | 'labelHeight'>;

/**
 * The default stock of 35 by 22 mm at 203 dpi comes to 280 by 176 dots. The widths and edge
 * positions expected below are counted from that.
 */
async function openDesigner(layout: object, stock: Stock = { labelProfile: APPAREL, labelWidth: 35, labelHeight: 22 }) {
  const { id } = labelService().saveTemplate({
    templateCode: 'SALE_TAG',
    templateName: 'Sale Tag',
    ...stock,
    paperType: 'LABEL',
    dpi: 203,
    layoutJson: JSON.stringify(layout),
  });
  const window = openWindow(shop.bridge, [LabelDesignerStore]);
  const store = window.get(LabelDesignerStore);
  await store.open(id);
  const stored = () =>
    labelService()
      .getTemplates()
      .find((template) => template.id === id);
  return { store, boxes: window.get(MessageBoxes), storedLayout: () => JSON.parse(stored()?.layout_json ?? '') };
}

describe('label designer', () => {
  it('completes an older layout and saves what it does not know unchanged', async () => {
    const { store, storedLayout } = await openDesigner({
      author: 'Meera',
      fields: [
        { key: 'productName', x: 6, y: 4, ink: 'red' },
        { key: 'barcode', visible: true, x: 6, y: 40, width: 150, barcodeHeight: 32 },
        { key: 'mrp', visible: true, x: 6, y: 90 },
        { key: 'sellingPrice', visible: true, x: 6, y: 120, prefix: 'Rs. ', decimalPlaces: 2, currencyGlyphWidth: 9 },
      ],
    });
    // Opening selects the first object, so this empties the line limit of the product name. The
    // null has to reach the stored text rather than fall back to the default of 1.
    store.update({ lineLimit: null });
    await store.save();

    const { author, fields } = storedLayout();
    expect(author).toBe('Meera');
    // The missing width is the label's 280 dots less the x of 6, which gives 274. The MRP came
    // without a prefix, so it gets the sign as text, no currency symbol and a gap of 2.
    expect(fields).toMatchObject([
      { id: 'productName-1', width: 274, height: 16, ink: 'red', lineLimit: null },
      { id: 'barcode-2', height: 32, barcodeHeight: 32, moduleWidth: 1 },
      { prefix: '₹', currencySymbol: 'NONE', currencyGap: 2, decimalPlaces: 2 },
      { prefix: '', decimalPlaces: 0 },
    ]);
    // Opening fills in box and style but does not invent a visibility that was never stored.
    expect(fields[0]).not.toHaveProperty('visible');
    expect(fields[3]).not.toHaveProperty('currencyGlyphWidth');
  });

  it('lets an object reach the edge of the label but not pass it', async () => {
    const { store } = await openDesigner({});
    store.addField('productName');
    // A new product name is 180 dots wide, so at x 100 it ends at dot 280, exactly on the edge.
    // One dot further is refused and leaves the object where it was.
    store.update({ x: 100 });
    store.nudgeSelected(1, 0);
    expect([store.field()?.x, store.feedback.error()]).toEqual([100, 'Object extends outside the label.']);

    // A step that is accepted also clears the message of the refused one.
    store.nudgeSelected(-1, 0);
    expect([store.field()?.x, store.feedback.error()]).toEqual([99, '']);
  });

  it.each(['sellingPrice', 'mrp'])('makes the box of a %s as tall as its font', async (key) => {
    const { store } = await openDesigner({});
    // The new boxes are 34 dots high for the selling price and 22 for the MRP, so a font of 45 has
    // to stretch both.
    store.addField(key);
    store.update({ fontHeight: 45 });
    expect(store.field()).toMatchObject({ height: 45, fontHeight: 45 });
  });

  it('copies, reorders and deletes objects, and resets to the layout of its opening', async () => {
    const { store } = await openDesigner({ fields: [{ key: 'customText', value: 'SALE', x: 10, y: 10, width: 50 }] });
    store.duplicateSelected();
    store.moveSelected(-1);
    // The copy is already first after one step, so the second step must change nothing.
    store.moveSelected(-1);
    expect(store.layout().fields).toMatchObject([{ value: 'SALE COPY', x: 18, y: 18 }, { value: 'SALE' }]);

    store.selectField(store.layout().fields[1]);
    store.removeSelected();
    await store.save();
    expect(store.field()?.value).toBe('SALE COPY');
    // The save in between makes no difference: the reset leads back to the one object that was
    // there on opening.
    store.resetLayout();
    expect(store.layout().fields).toMatchObject([{ value: 'SALE' }]);
  });

  it('places every added and copied object inside the label, also on the flat one', async () => {
    const { store, storedLayout } = await openDesigner(
      {},
      { labelProfile: ACCESSORIES, labelWidth: 60, labelHeight: 12 },
    );
    // 14 keys, each added and copied, make the 28 objects expected below. The label is only 96
    // dots high, so a new barcode, 48 high at y 60, has to move up to y 48, and its copy as well.
    for (const { value: key } of FIELD_KEYS) {
      store.addField(key);
      store.duplicateSelected();
    }
    await store.save();
    expect([store.feedback.error(), storedLayout().fields]).toEqual(['', expect.objectContaining({ length: 28 })]);
  });

  it('asks about a reset that is not saved', async () => {
    const { store, boxes } = await openDesigner({ fields: [{ key: 'sku', x: 10, y: 10, width: 50 }] });
    store.update({ x: 20 });
    await store.save();
    expect(await store.confirmLeaving()).toBe(true);
    // The stored x is 20 by now and the reset brings back 10, so the layout differs from the saved
    // one again.
    store.resetLayout();
    // Not awaited, since it ends only with an answer. Nothing is awaited before the prompt, so the
    // box is already up on the next line.
    const leaving = store.confirmLeaving();
    boxes.current()?.answer('CANCEL');
    expect(await leaving).toBe(false);
  });

  it('keeps a name given meanwhile, and asks before it replaces a layout saved meanwhile', async () => {
    const { store, boxes, storedLayout } = await openDesigner({ profileCode: APPAREL, fields: [] });
    const template = labelService()
      .getTemplates()
      .find(({ template_code }) => template_code === 'SALE_TAG')!;
    const change = (templateName: string, fields: LabelField[]) =>
      labelService().updateTemplate(template.id, {
        ...templateInputOf(template, { profileCode: APPAREL, fields }),
        templateName,
      });
    // Only the name changes. The layout text stays the one the designer started from, so the save
    // below goes through without a question.
    change('Festival Tag', []);
    store.addField('sku');
    await store.save();
    expect(labelService().getTemplateById(template.id)?.template_name).toBe('Festival Tag');

    // This puts the empty layout back over the saved SKU. The stored text is now neither what the
    // store last saw nor what it is about to write.
    change('Festival Tag', []);
    store.addField('mrp');
    const saving = store.save();
    // The save fetches the templates before it asks, so the box comes up some time later.
    await vi.waitUntil(() => boxes.current());
    boxes.current()?.answer(null);
    await saving;
    expect([storedLayout().fields, store.hasChanges()]).toEqual([[], true]);
  });

  it('asks before it brings back a template that was deleted meanwhile', async () => {
    const { store, boxes } = await openDesigner({});
    const { id = '' } = store.template() ?? {};
    labelService().deactivateTemplate(id);
    store.addField('sku');
    // The declined round comes first and leaves the template inactive with the edit unsaved, so
    // the second round meets the same question.
    for (const [answer, isActive] of [
      [null, 0],
      ['', 1],
    ] as const) {
      const saving = store.save();
      await vi.waitUntil(() => boxes.current());
      boxes.current()?.answer(answer);
      await saving;
      expect([store.saved(), labelService().getTemplateById(id)?.is_active]).toEqual([isActive === 1, isActive]);
    }
    expect(await shop.bridge.templates.get(id)).toMatchObject({ status: 'ACTIVE' });
  });

  it('does not call an edit saved that was made during the save', async () => {
    const { store, storedLayout } = await openDesigner({});
    // The save takes its layout before it first waits, so the SKU added on the next line is not
    // part of it.
    const saving = store.save();
    store.addField('sku');
    await saving;

    expect(storedLayout().fields).toEqual([]);
    expect(store.saved()).toBe(false);
  });

  it.each([
    ['Printer is offline or its USB connection was removed.', 'Unable to communicate with Zebra printer.'],
    ['EAN-13 890123456789 cannot fit inside 60 dots.', 'Barcode value is invalid for EAN-13.'],
    ["Error invoking remote method 'barcode:test': Error: Paper is out.", 'Paper is out.'],
  ])('words the test print failure %j', (message, shown) => {
    // The last case shows that the wrapper around a remote failure is removed before the patterns
    // are tried. Otherwise its words "remote method" would turn the message into the general one.
    expect(testPrintError(new Error(message))).toBe(shown);
  });
});
