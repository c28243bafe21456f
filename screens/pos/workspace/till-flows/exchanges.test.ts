import { reloadWindow } from '#tests/support/screens';
import {
  TILL_PROVIDERS,
  cancelBill,
  payPrefilledCash,
  readThatTheShiftIsClosed,
  tillIn,
  useTill,
} from '#tests/till/open-till';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { EraseSelection } from '#common/database/erase';
import { ALREADY_RETURNED, NEVER_SOLD } from '#common/sales/scanned-return';
import { aStockedProduct } from '#tests/support/catalogue';
import {
  anEditedSale,
  anExchange,
  anOpenShift,
  aReservedCredit,
  aSale,
  cashSessions,
  freezeClock,
  moveClock,
  manualRow,
  rowOf,
} from '#tests/support/sales';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { BillFigures } from '../bills/bill-figures';
import { OpenBills } from '../bills/open-bills';
import { CompletedBillFlow } from '../completed-bills/completed-bill-flow';
import { ExchangeFlow } from '../exchange/exchange-flow';
import { ItemReturn } from '../exchange/item-return';
import { ReturnChoices } from '../exchange/return-choices';
import { TillFocus } from '../frame/till-focus';
import { CashMovementFlow } from '../shift/cash-movement-flow';
import { ShiftFlow } from '../shift/shift-flow';

const { shop, openTill, bookedBills } = useTill();

describe('exchanges', () => {
  beforeEach(() => void anOpenShift());

  test('a confirmed return is reported as done even when the bill cannot be read again', async () => {
    const { invoiceNumber } = aSale([manualRow(100, { quantity: 3 })]);
    const { get, message } = await openTill();
    const [itemReturn, choices] = [get(ItemReturn), get(ReturnChoices)];
    itemReturn.exchangeLookupDraft.set(invoiceNumber);
    await itemReturn.lookupExchange();
    choices.toggleExchangeItemByNumber(1);

    vi.spyOn(get(PosSalesClient), 'lookupExchangeSale').mockRejectedValue(new Error('Offline.'));
    await itemReturn.confirmExchangeReturn();

    expect(message()).toMatch(/^Exchange \S+ created\./);
    expect([itemReturn.exchangeResult()?.amount, choices.exchangeSale()]).toEqual([100, null]);
  });

  async function findForReturn(code = '', opening = openTill()) {
    const till = await opening;
    const [itemReturn, choices] = [till.get(ItemReturn), till.get(ReturnChoices)];
    itemReturn.exchangeLookupDraft.set(code);
    await itemReturn.lookupExchange();
    return { ...till, itemReturn, choices };
  }

  function loseNextReturnAnswer(sales: PosSalesClient): void {
    const { confirmExchange } = sales;
    vi.spyOn(sales, 'confirmExchange').mockImplementationOnce((request) =>
      confirmExchange(request).then(() => Promise.reject(new Error('No answer.'))),
    );
  }

  test('the scanned unit gets the focus and goes back, and no choice of its bill returns it again', async () => {
    const { items } = aStockedProduct({ quantity: 2 });
    const unit = items.toSorted((first, second) => (first.id < second.id ? -1 : 1)).slice(1);
    const { invoiceId } = anEditedSale(aSale([rowOf(items)]).invoiceId, [manualRow(5000), rowOf(items)]);
    const { itemReturn, choices, message } = await findForReturn(unit[0]?.barcode);
    choices.toggleActiveExchangeItem();
    await itemReturn.confirmExchangeReturn();
    expect(itemReturn.exchangeResult()?.amount).toBe(200);

    const advice =
      'If another of its kind was booked in its place, scan the receipt. If it is to be sold, press Esc and scan it again.';
    const refusal = `${ALREADY_RETURNED} ${advice}`;
    await itemReturn.lookupExchange();
    expect([message(), choices.exchangeSale()]).toEqual([refusal, null]);

    aSale([rowOf(unit)]);
    await itemReturn.lookupExchange();
    for (const candidate of itemReturn.exchangeCandidates().filter(({ saleId }) => saleId === invoiceId)) {
      await itemReturn.chooseExchangeCandidate(candidate);
    }
    expect([message(), choices.exchangeSale()]).toEqual([refusal, null]);

    itemReturn.exchangeLookupDraft.set(invoiceId);
    await itemReturn.lookupExchange();
    expect(choices.exchangeSale()).not.toBeNull();
    itemReturn.exchangeLookupDraft.set(aStockedProduct({ quantity: 1 }).items[0]?.barcode ?? '');
    await itemReturn.lookupExchange();
    expect([message(), choices.exchangeSale()]).toEqual([`${NEVER_SOLD} ${advice}`, null]);
  });

  test('a refund whose answer is lost is paid out once, also after a reload, and the next one is new', async () => {
    const { invoiceNumber } = aSale([manualRow(100, { quantity: 3 })]);
    const before = await findForReturn(invoiceNumber);
    loseNextReturnAnswer(before.get(PosSalesClient));
    before.itemReturn.exchangeSettlementType.set('CASH_REFUND');
    before.choices.toggleExchangeItemByNumber(1);
    await before.itemReturn.confirmExchangeReturn();

    const reloaded = tillIn(reloadWindow(TILL_PROVIDERS));
    const { itemReturn, choices, message } = await findForReturn(invoiceNumber, reloaded);
    itemReturn.exchangeSettlementType.set('CASH_REFUND');
    choices.toggleExchangeItemByNumber(1);
    await itemReturn.confirmExchangeReturn();
    expect([cashSessions().getStatus().cashOut, message()]).toEqual([100, expect.stringContaining('already created')]);

    choices.toggleExchangeItemByNumber(1);
    await itemReturn.confirmExchangeReturn();
    expect(cashSessions().getStatus().cashOut).toBe(200);
  });

  test('a closed dialog opens no bill under the keys of the next sale', async () => {
    const { get, itemReturn, choices } = await findForReturn(aSale([manualRow(100)]).invoiceNumber);
    const lookup = itemReturn.lookupExchange();
    get(ExchangeFlow).closeExchange();
    await lookup;
    expect(choices.exchangeSale()).toBeNull();
  });

  test('another article of a bill is returned although the answer to the first return was lost', async () => {
    const { invoiceNumber } = aSale([manualRow(100), manualRow(70)]);
    const { get, itemReturn, choices } = await findForReturn(invoiceNumber);
    loseNextReturnAnswer(get(PosSalesClient));
    itemReturn.exchangeSettlementType.set('CASH_REFUND');
    choices.toggleExchangeItemByNumber(1);
    await itemReturn.confirmExchangeReturn();
    await itemReturn.lookupExchange();
    choices.toggleExchangeItemByNumber(1);
    await itemReturn.confirmExchangeReturn();
    expect(cashSessions().getStatus().cashOut).toBe(170);
  });

  test('a refund or a cash-out that finds the shift closed elsewhere asks for one, and then goes on', async () => {
    const { get, itemReturn, choices } = await findForReturn(aSale([manualRow(100)]).invoiceNumber);
    const [shift, movement] = [get(ShiftFlow), get(CashMovementFlow)];
    itemReturn.exchangeSettlementType.set('CASH_REFUND');
    choices.toggleExchangeItemByNumber(1);
    movement.cashMovementReason.set('Tea');
    movement.cashMovementAmount.set('100');

    for (const payOut of [() => itemReturn.confirmExchangeReturn(), () => movement.confirmCashMovement()]) {
      cashSessions().close({ denominations: { total: 0 }, varianceReason: 'Banked' });
      await payOut();
      await readThatTheShiftIsClosed(get);
      await shift.confirmShift();
      await payOut();
      expect(cashSessions().getStatus().cashOut).toBe(100);
    }
  });

  test('a cash-out that a closed shift refused does not fill the next dialog', async () => {
    const { get } = await openTill();
    const [shift, movement] = [get(ShiftFlow), get(CashMovementFlow)];
    await shift.refreshCashSession();
    await movement.openCashMovement();
    movement.cashMovementReason.set('Tea');
    movement.cashMovementAmount.set('100');
    cashSessions().close({ denominations: { total: 0 }, varianceReason: 'Banked' });
    await movement.confirmCashMovement();
    movement.cancelCashMovement();
    await readThatTheShiftIsClosed(get);
    await shift.confirmShift();
    await movement.openCashMovement();
    expect(movement.cashMovementAmount()).toBe('');
  });

  test('a scanned garment that cannot be returned chooses no other in its place', async () => {
    const vest = aStockedProduct({ productName: 'Vest', isReturnable: false });
    const shirt = aStockedProduct({ productName: 'Shirt' });
    const { invoiceNumber } = aSale([rowOf(vest.items.slice(0, 1)), rowOf(shirt.items.slice(0, 1))]);
    const { choices, itemReturn } = await findForReturn(vest.items[0]?.barcode);
    choices.toggleActiveExchangeItem();
    expect(choices.selections()).toEqual([]);

    itemReturn.exchangeLookupDraft.set(invoiceNumber);
    await itemReturn.lookupExchange();
    choices.toggleActiveExchangeItem();
    expect(choices.selections()).toHaveLength(1);
  });

  test('a cash movement without an answer is shown again, even after a reload, and booked once', async () => {
    const { get } = await openTill();
    await get(ShiftFlow).refreshCashSession();
    let movement = get(CashMovementFlow);
    const enter = async (reason: string, amount: string) => {
      await movement.openCashMovement();
      movement.cashMovementReason.set(reason);
      movement.cashMovementAmount.set(amount);
      await movement.confirmCashMovement();
      movement.cancelCashMovement();
    };
    const { recordCashMovement } = shop.bridge.pos;
    vi.spyOn(shop.bridge.pos, 'recordCashMovement').mockImplementationOnce(async (request) => {
      await recordCashMovement(request);
      throw new Error('No answer.');
    });

    await enter('Tea', '40');
    const reloaded = await tillIn(reloadWindow(TILL_PROVIDERS));
    await reloaded.get(ShiftFlow).refreshCashSession();
    movement = reloaded.get(CashMovementFlow);
    await movement.openCashMovement();
    expect([movement.cashMovementReason(), movement.cashMovementAmount()]).toEqual(['Tea', '40']);
    await enter('Soap', '30');
    expect(cashSessions().getStatus().cashOut).toBe(40);
    await enter('Soap', '30');
    expect(cashSessions().getStatus().cashOut).toBe(70);
  });

  test('a role that takes no payment gives store credit, but no cash by return or by cancellation', async () => {
    const { invoiceNumber } = aSale([manualRow(100)]);
    const { get, itemReturn, choices, message } = await findForReturn(invoiceNumber, openTill('BILLING'));
    const completedBills = await cancelBill(get(CompletedBillFlow), invoiceNumber);
    expect(completedBills.billActionError()).toMatch(/^You do not have permission to refund cash/);

    choices.toggleExchangeItemByNumber(1);
    itemReturn.exchangeSettlementType.set('CASH_REFUND');
    await itemReturn.confirmExchangeReturn();
    expect(message()).toMatch(/^You do not have permission to refund cash/);
    itemReturn.exchangeSettlementType.set('STORE_CREDIT');
    await itemReturn.confirmExchangeReturn();
    expect(itemReturn.exchangeResult()).toMatchObject({ status: 'CREDIT_ISSUED' });
  });

  test('a failed release is told, and a bill whose credit was taken over goes on without it', async () => {
    freezeClock();
    const credit = anExchange(aSale([manualRow(100)]).invoiceNumber);
    const { get, store, payment, message } = await openTill();
    const applyCredit = () => {
      get(ExchangeFlow).exchangeCreditDraft.set(credit.creditNumber);
      return get(ExchangeFlow).applyExchangeCredit();
    };
    await applyCredit();
    vi.spyOn(get(PosSalesClient), 'releaseExchangeCredit').mockRejectedValue(new Error('Offline.'));
    get(OpenBills).discardAll();
    await expect.poll(message).toMatch(/^Exchange credit EXC000001 could not be released/);

    moveClock(31 * 60_000);
    await applyCredit();
    store.addManualItem('Shirt', 1, 499);
    moveClock(31 * 60_000);
    aReservedCredit(credit, 'another counter');
    payment.openPayment();
    await payPrefilledCash(payment);
    expect(payment.paymentFailureMessage()).toContain('EXC000001 has been taken off it.');
    expect([payment.payableTotal(), payment.tender.paymentStep()]).toEqual([499, 'MODE']);
    expect(vi.mocked(get(TillFocus)).moveTo.mock.lastCall).toEqual(['pos-payment-CASH']);
  });

  test('a bill goes on without a credit that an erase or a restore has removed', async () => {
    const credit = anExchange(aSale([manualRow(100)]).invoiceNumber);
    const { get, store, payment } = await openTill();
    get(ExchangeFlow).exchangeCreditDraft.set(credit.creditNumber);
    await get(ExchangeFlow).applyExchangeCredit();
    store.addManualItem('Shirt', 1, 499);
    const selection: EraseSelection = { categories: ['SALES'], scope: 'LOCAL_ONLY' };
    await shop.bridge.database.eraseData({ selection, confirmation: 'ERASE' });

    payment.openPayment();
    await payPrefilledCash(payment);
    expect(payment.paymentFailureMessage()).toContain('EXC000001 has been taken off it.');
    await payPrefilledCash(payment);
    expect(await bookedBills()).toHaveLength(1);
  });

  test('a bill holds a credit only for as long as it is reserved', async () => {
    const aCredit = () => anExchange(aSale([manualRow(296.65)]).invoiceNumber);
    const [free, taken] = [aCredit(), aCredit()];
    aReservedCredit(taken);
    const { get, store } = await openTill();
    const apply = ({ creditNumber }: typeof free) => {
      get(ExchangeFlow).exchangeCreditDraft.set(creditNumber);
      return get(ExchangeFlow).applyExchangeCredit();
    };
    store.addManualItem('Shirt', 1, 499);

    await apply(free);
    expect(get(BillFigures).payableTotal()).toBe(202.35);
    await apply(taken);
    expect([store.activeSession().exchangeCreditId, get(BillFigures).payableTotal()]).toEqual([null, 499]);

    await apply(free);
    get(OpenBills).discardAll();
    await expect
      .poll(() => shop.bridge.pos.lookupExchangeCredit(free.creditNumber))
      .toMatchObject({ status: 'ISSUED' });
  });
});
