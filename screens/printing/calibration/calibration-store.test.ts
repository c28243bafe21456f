/*
 * Runs CalibrationStore against a test shop with virtual printers, from opening a template to the
 * stored row or the printed job. Expectations on stored calibrations read the printer row that the
 * store loads again after a save, so they cover the whole way through the bridge. The cases centre
 * on what one save may touch: the other label stock, the default printers and the changes of other
 * windows.
 */
import { openWindow } from '#tests/support/screens';
import { describe, expect, it, vi } from 'vitest';
import { aLabelPrinter, aReceiptPrinter, barcodesIn, labelService, useVirtualPrinters } from '#tests/support/printers';
import { useShop } from '#tests/support/shop';
import { APPAREL } from '../context/label-rows';
import { CalibrationStore } from './calibration-store';

const ACCESSORIES = 'ACCESSORIES_60X12';
const shop = useShop();
const printers = useVirtualPrinters();

function templateOf(profile: string): string {
  const templates = labelService().getTemplates();
  return templates.find((template) => template.is_active && template.label_profile === profile)?.id ?? '';
}

/**
 * Each call opens a window with a store of its own, so two calls on one bridge act as two windows
 * over the same data.
 */
async function openCalibration(profile = APPAREL, bridge = shop.bridge): Promise<CalibrationStore> {
  const store = openWindow(bridge, [CalibrationStore]).get(CalibrationStore);
  await store.open(templateOf(profile));
  return store;
}

/**
 * Reads the store's printer row and not its form, which would also hold edits that were not
 * stored.
 */
function storedCalibrations(store: CalibrationStore) {
  return JSON.parse(store.printer()?.profile_calibrations_json ?? '');
}

/**
 * The apparel printer comes first, then the one for accessories; the expectations below rely on
 * this order.
 */
function defaultPrinterNames() {
  return [APPAREL, ACCESSORIES].map((profile) => labelService().getDefaultPrinter(profile)?.printer_name);
}

describe('calibration', () => {
  it('keeps the resolution and the apparel row of a printer that is first saved for accessories', async () => {
    aLabelPrinter({ dpi: 300, darkness: 22, mediaTracking: 'MARK' });
    const store = await openCalibration(ACCESSORIES);
    await store.save();

    // MARK is filed as NOTCH, since both count as the same kind of tracking in the form.
    const own = { dpi: 300, darkness: 22, mediaTracking: 'NOTCH' };
    // The row feeds are label height plus a 2 mm gap: 12 + 2 = 14 and 22 + 2 = 24. The apparel
    // entry exists although only accessories were saved, because the save captures it from the
    // printer's own values first.
    expect(storedCalibrations(store)).toMatchObject({
      [ACCESSORIES]: { ...own, mediaWidthMm: 60, columnCount: 1, rowFeedMm: 14 },
      [APPAREL]: { ...own, mediaWidthMm: 109, columnCount: 3, rowFeedMm: 24 },
    });
    // Three barcodes in one row prove that the single column of the accessories did not carry over
    // to apparel.
    store.changeTemplate(templateOf(APPAREL));
    await store.test('ROW');
    expect(barcodesIn(printers.labelJobs()[0])).toHaveLength(3);
  });

  it('stores the edits of both label stocks with one save', async () => {
    aLabelPrinter();
    const store = await openCalibration();
    // At 203 DPI 300 dots would be about 37.5 mm; the offset is held at the limit of 200 dots,
    // which is 25.025 mm.
    store.setOffset('leftOffsetMm', 300);
    store.change({ verticalGapMm: 3, printSpeed: null });
    store.changeTemplate(templateOf(ACCESSORIES));
    store.change({ mediaTracking: 'CONTINUOUS', rowFeedMm: 10 });
    await store.save();

    // The apparel feed is 22 + 3 = 25, and the cleared speed falls back to 3. The continuous feed
    // of 10 is raised to the label height of 12, as a feed shorter than the label would overlap
    // the next one.
    expect(storedCalibrations(store)).toMatchObject({
      [APPAREL]: { leftOffsetMm: 25.025, rowFeedMm: 25, printSpeed: 3 },
      [ACCESSORIES]: { leftOffsetMm: 0, rowFeedMm: 12 },
    });
  });

  it('changes the resolution of all label stocks at once', async () => {
    aLabelPrinter();
    const store = await openCalibration(ACCESSORIES);
    await store.save();
    // This edit is not saved before the stock changes, so it reaches apparel only because leaving
    // a stock files its form and passes a new resolution on.
    store.change({ dpi: 300 });
    store.changeTemplate(templateOf(APPAREL));
    await store.save();
    expect(storedCalibrations(store)).toMatchObject({ [APPAREL]: { dpi: 300 }, [ACCESSORIES]: { dpi: 300 } });
    // The same in the other direction, now from apparel and within a single save.
    store.change({ dpi: 203 });
    await store.save();
    expect(storedCalibrations(store)).toMatchObject({ [APPAREL]: { dpi: 203 }, [ACCESSORIES]: { dpi: 203 } });
  });

  it('takes the other stock from its printer only when the user makes this one the default', async () => {
    aLabelPrinter({ printerName: 'Labels A' });
    const other = aLabelPrinter({ printerName: 'Labels B', isDefault: false });
    const spare = aLabelPrinter({ printerName: 'Labels C', isDefault: false });
    labelService().setDefaultPrinter(other.id, ACCESSORIES);

    const store = await openCalibration();
    await store.save();
    // Labels A already was the default, so saving it claims nothing and accessories stay with
    // Labels B.
    expect(defaultPrinterNames()).toEqual(['Labels A', 'Labels B']);

    store.changePrinter(spare.id);
    // Labels C was not the default before, which makes this save a claim on both stocks.
    store.change({ isDefault: true });
    await store.save();
    expect(defaultPrinterNames()).toEqual(['Labels C', 'Labels C']);
  });

  it('resets to the usual roll at the resolution of the printer, with labels of the size they have', async () => {
    // The stored size of 40 × 30 gives way to the fixed 35 × 22 of the stock, while the stored
    // darkness of 25 is kept until the reset.
    aLabelPrinter({ dpi: 300, profileCalibrations: { [APPAREL]: { paperWidth: 40, paperHeight: 30, darkness: 25 } } });
    const store = await openCalibration();
    const size = { paperWidth: 35, paperHeight: 22 };
    expect(store.form()).toMatchObject({ ...size, darkness: 25, rowFeedMm: 24 });
    store.resetDefault();
    expect(store.form()).toMatchObject({ ...size, darkness: 15, dpi: 300 });
  });

  it('changes only what was changed here, over what another window has saved meanwhile', async () => {
    aLabelPrinter({ darkness: 10, printSpeed: 2 });
    // All three stores must open before the first save, so that the later ones save from an
    // outdated form.
    const [first, second] = [await openCalibration(), await openCalibration()];
    const third = await openCalibration(ACCESSORIES);
    first.change({ darkness: 20, printerName: 'Labels by the door' });
    await first.save();
    third.change({ darkness: 12 });
    await third.save();
    second.change({ printSpeed: 4 });
    await second.save();

    expect(second.printer()).toMatchObject({ printer_name: 'Labels by the door' });
    expect(storedCalibrations(second)).toMatchObject({
      [APPAREL]: { darkness: 20, printSpeed: 4 },
      [ACCESSORIES]: { darkness: 12 },
    });

    // The value that the other stock has.
    second.changeTemplate(templateOf(ACCESSORIES));
    // Accessories were stored with 12, so 20 is a change here, though it would be none against the
    // apparel values the window showed before.
    second.change({ darkness: 20 });
    await second.save();
    expect(storedCalibrations(second)).toMatchObject({ [ACCESSORIES]: { darkness: 20 } });
  });

  it('stores an old value that is put back after a save whose answer was lost', async () => {
    aLabelPrinter({ darkness: 10 });
    const { barcodeCenter } = shop.bridge;
    // The first call stores the printer and then fails, so the store sees an error although the
    // data changed; later calls go straight through.
    const updatePrinter = vi.fn(barcodeCenter.updatePrinter).mockImplementationOnce(async (printer) => {
      await barcodeCenter.updatePrinter(printer);
      throw new Error('The printer list cannot be read.');
    });
    const store = await openCalibration(APPAREL, {
      ...shop.bridge,
      barcodeCenter: { ...barcodeCenter, updatePrinter },
    });
    store.change({ darkness: 20 });
    expect(await store.save()).toBe(false);
    // The printer now holds 20, while the form and the value first opened are both 10. Comparing
    // those two alone would find no change and leave 20 in place.
    store.change({ darkness: 10 });
    expect(await store.save()).toBe(true);
    expect(storedCalibrations(store)).toMatchObject({ [APPAREL]: { darkness: 10 } });
  });

  it('prints nothing after a refused save', async () => {
    aLabelPrinter();
    const store = await openCalibration();
    store.change({ dpi: null });
    // The refusal makes save answer false, and that keeps saveAndTest from printing with the older
    // stored calibration.
    await store.saveAndTest();

    expect(store.feedback.error()).toBe('Printer dimensions and DPI must be greater than zero.');
    expect(printers.labelJobs()).toEqual([]);
  });

  it('never opens on a receipt printer', async () => {
    aReceiptPrinter();
    expect((await openCalibration()).form()).toBeNull();
  });
});
