/*
 * Runs the designer's store against a shop fixture. A case sets the shop to a mode, prepares
 * printer settings or templates, opens a window that holds the store, then edits, saves and reads
 * the outcome from the store or the bridge. Windows opened on the same bridge share what is stored
 * but not what is being edited, and the case of the competing saves is built on that. The table of
 * widths needs no shop and tests the plain check alone.
 */
import { openWindow } from '#tests/support/screens';
import { describe, expect, it, vi } from 'vitest';
import type { BillDesign } from '#common/receipts/bill-design';
import type { ReceiptView } from '#common/receipts/receipt-view';
import { ReceiptDocumentRenderer } from '#core/receipts/receipt-document-renderer';
import { aShopProfile } from '#tests/support/catalogue';
import { chooseMode } from '#tests/support/network';
import { configureReceipts, stripedPicture } from '#tests/support/receipts';
import { useShop } from '#tests/support/shop';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { ReceiptDesignerStore } from './receipt-designer-store';
import { RECEIPT_ELEMENTS, rowOf } from './receipt-elements';
import { widthsValid } from './row-widths';

const shop = useShop();

describe('receipt designer', () => {
  // The second design styles headerLine and subtotal, which are not ids in RECEIPT_ELEMENTS. The
  // loop below never selects them by these names, so their sizes have to show up in the styles of
  // the elements that it does select.
  it.each<BillDesign>([
    { policyText: 'Keep the tags.', footerAlignment: 'LEFT', itemFontSize: 9 },
    { itemLineSpacing: 1.5, elementStyles: { headerLine: { fontSize: 20 }, subtotal: { fontSize: 16, topMargin: 9 } } },
  ])('shows the values that the design %j prints with', async (design) => {
    await chooseMode(shop, 'SINGLE');
    aShopProfile({ addressLine1: '12 MG Road', phone: '98470 12345', logoPath: stripedPicture(60, 20) });
    const stored = configureReceipts({ printLogo: true }, design);
    const store = openWindow(shop.bridge, [ReceiptDesignerStore]).get(ReceiptDesignerStore);
    await store.open(null);
    expect(store.config()).toEqual(stored);
    const before = store.preview();

    // Writes the shown style of each element back as if the user had edited it. A shown value that
    // differs from the printed one would enter the design here and change the drawing.
    for (const { id } of RECEIPT_ELEMENTS) {
      store.select(id);
      store.changeStyle(store.style());
      // Some elements stand in no row, and for them there is no row style to write back. The empty
      // change sends the row through the same path without altering a value.
      const row = rowOf(id);
      if (row) {
        store.changeRowStyle(row, {});
      }
    }
    await store.save();
    expect(store.feedback.success()).toBe('Receipt template saved.');
    // Compares the rendered output and not the views, so views that differ but print alike still
    // pass.
    const drawn = (view: ReceiptView | null) => view && new ReceiptDocumentRenderer().toEscPos(view, 'UTF-8');
    expect(drawn(store.preview())).toEqual(drawn(before));
  });

  // The first row adds up to 100 and the second to 99.9, which is further off than the tolerance.
  // The third has no time, and a missing column spoils a bill row even though the rest makes 100.
  // A money row may lack its value, so a label of 100 passes, while 50 and 40 make 90 and fail.
  it.each<[object, boolean]>([
    [{ billRowWidths: { billNumber: 33.3, date: 33.4, time: 33.3 } }, true],
    [{ billRowWidths: { billNumber: 50, date: 30, time: 19.9 } }, false],
    [{ billRowWidths: { billNumber: 50, date: 50 } }, false],
    [{ moneyRowWidths: { tax: { label: 100 } } }, true],
    [{ moneyRowWidths: { tip: { label: 50, value: 40 } } }, false],
  ])('checks the widths %j', (widths, isValid) => {
    expect(widthsValid({ ...widths })).toBe(isValid);
  });

  it('shows an exchange receipt without the texts that it prints without', async () => {
    await chooseMode(shop, 'SINGLE');
    const { templates } = shop.bridge;
    const { id } = await templates.duplicate({ id: 'BILL_80MM_STANDARD', name: 'Returns' });
    await templates.updateBillDesign({ id, design: { policyText: 'No refunds.' } });
    const store = openWindow(shop.bridge, [ReceiptDesignerStore]).get(ReceiptDesignerStore);
    const texts = async () => {
      // Opens the template again on each call, because the role is changed through the bridge and
      // not through this store.
      await store.open(id);
      return store.preview()?.lines.map(({ text }) => text);
    };
    expect(await texts()).toContain('No refunds.');
    await templates.assignBillRole({ id, role: 'EXCHANGE_RECEIPT' });
    expect(await texts()).not.toContain('No refunds.');
    // The role affects the drawing alone: the policy text is gone from the preview but stays in
    // the design.
    expect(store.design()).toMatchObject({ policyText: 'No refunds.' });
  });

  it("keeps the printer's settings that were changed while it was open", async () => {
    await chooseMode(shop, 'SINGLE');
    configureReceipts({ copies: 1 });
    const store = openWindow(shop.bridge, [ReceiptDesignerStore]).get(ReceiptDesignerStore);
    await store.open(null);
    // The open store has already read a configuration with one copy. If saving wrote that
    // configuration back whole, copies would return to 1 and the footer text would be lost.
    configureReceipts({ copies: 2, footerText: 'Come again' });
    store.changeDesign({ policyText: 'No refunds.' });
    await store.save();
    expect(await shop.bridge.pos.getPrintingConfiguration()).toMatchObject({
      receiptSettings: { copies: 2, footerText: 'Come again' },
      receiptTemplate: { policyText: 'No refunds.' },
    });
  });

  it('asks before it replaces a design that another window saved meanwhile', async () => {
    await chooseMode(shop, 'SINGLE');
    const { id } = await shop.bridge.templates.duplicate({ id: 'BILL_80MM_STANDARD', name: 'Diwali' });
    // The first round opens the designer without a template id, the second with the id of the
    // copy.
    for (const templateId of [null, id]) {
      const window = openWindow(shop.bridge, [ReceiptDesignerStore]);
      const other = openWindow(shop.bridge, [ReceiptDesignerStore]).get(ReceiptDesignerStore);
      const store = window.get(ReceiptDesignerStore);
      // Both windows must have read the design before either saves. Otherwise the store would
      // start from the other window's change and have no reason to ask.
      await Promise.all([store.open(templateId), other.open(templateId)]);
      other.changeDesign({ policyText: 'No refunds.' });
      await other.save();
      store.changeDesign({ total: false });
      const saveAnswering = async (replace: boolean) => {
        // Not awaited yet, because the save waits for the answer to the message box. Awaiting it
        // here would block the lines that give the answer.
        const saving = store.save();
        await vi.waitUntil(() => window.get(MessageBoxes).current());
        window
          .get(MessageBoxes)
          .current()
          ?.answer(replace ? '' : null);
        await saving;
        // The other window reads the design afresh, so the result is what is stored and not what
        // this store holds.
        await other.open(templateId);
        return other.design();
      };
      expect(await saveAnswering(false)).toMatchObject({ policyText: 'No refunds.' });
      expect(store.isUnsaved()).toBe(true);
      expect(await saveAnswering(true)).toMatchObject({ total: false });
      // After the agreed replacement the store is up to date again. Nobody answers a box here, so
      // a save that asked once more would never finish.
      store.changeDesign({ total: true });
      await store.save();
      expect(store.isUnsaved()).toBe(false);
    }
  });

  it('says so when a changed footer text has no printer to be stored with', async () => {
    await chooseMode(shop, 'SINGLE');
    const store = openWindow(shop.bridge, [ReceiptDesignerStore]).get(ReceiptDesignerStore);
    // Runs twice with the same steps, before and after a receipt printer is configured, so the
    // differing notice comes from the configuration alone.
    const saveFooter = async () => {
      await store.open(null);
      store.setFooterText('Visit again');
      await store.save();
      return store.feedback.success();
    };
    expect(await saveFooter()).toBe(
      'Receipt template saved. The footer text was not saved. Change it in the receipt printer settings.',
    );

    configureReceipts();
    expect(await saveFooter()).toBe('Receipt template saved.');
    expect((await shop.bridge.pos.getPrintingConfiguration()).receiptSettings.footerText).toBe('Visit again');
  });
});
