import { openWindow } from '#tests/support/screens';
import { describe, expect, it } from 'vitest';
import { chooseMode } from '#tests/support/network';
import { configureReceipts } from '#tests/support/receipts';
import { useShop } from '#tests/support/shop';
import { completedDesign } from './design-defaults';
import { ReceiptDesignerStore } from './receipt-designer-store';
import { RECEIPT_ELEMENTS } from './receipt-elements';
import { widthsValid } from './row-widths';

const shop = useShop();

describe('receipt designer', () => {
  it('fills only what a design lacks, giving each element its own copy of an older style', () => {
    const elementStyles = { headerLine: { fontSize: 9 }, subtotal: { fontSize: 14 }, subtotalLabel: { fontSize: 8 } };
    const stored = { policyText: '', exchangePeriodDays: 0, barcode: false, itemLineSpacing: 1.5, elementStyles };
    const design = completedDesign(stored);

    expect(design).toMatchObject(stored);
    expect(design.rowStyles?.itemValue?.lineSpacing).toBe(1.5);
    expect(design.elementStyles).toMatchObject({
      separatorAfterItems: { fontSize: 9 },
      subtotalAmount: { fontSize: 14 },
      balanceAmount: { visible: false, alignment: 'RIGHT' },
    });
    expect(new Set(RECEIPT_ELEMENTS.map(({ id }) => design.elementStyles?.[id])).size).toBe(48);
  });

  it.each<[object, boolean]>([
    [{ billRowWidths: { billNumber: 33.3, date: 33.4, time: 33.3 } }, true],
    [{ billRowWidths: { billNumber: 50, date: 30, time: 19.9 } }, false],
    [{ billRowWidths: { billNumber: 50, date: 50 } }, false],
    [{ moneyRowWidths: { tax: { label: 100 } } }, true],
    [{ moneyRowWidths: { tip: { label: 50, value: 40 } } }, false],
  ])('checks the widths %j', (widths, isValid) => {
    expect(widthsValid(completedDesign({ ...widths }))).toBe(isValid);
  });

  it('says so when a changed footer text has no printer to be stored with', async () => {
    await chooseMode(shop, 'SINGLE');
    const store = openWindow(shop.bridge, [ReceiptDesignerStore]).get(ReceiptDesignerStore);
    const saveFooter = async () => {
      await store.open(null);
      store.setFooterText('Visit again');
      await store.save();
      return store.status().text;
    };
    expect(await saveFooter()).toBe(
      'Receipt template saved. The footer text was not saved. Change it in the receipt printer settings.',
    );

    configureReceipts();
    expect(await saveFooter()).toBe('Receipt template saved.');
    expect((await shop.bridge.pos.getPrintingConfiguration()).receiptSettings.footerText).toBe('Visit again');
  });
});
