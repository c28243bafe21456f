import { expect, it } from 'vitest';
import { DEFAULT_POS_SETTINGS } from '#common/sales/pos-settings';
import { DEFAULT_POS_SHORTCUTS } from '#common/sales/pos-shortcuts';
import { execute, queryValue } from '#core/database/connection';
import { anUnpaidBill, aSale, freezeClock, manualRow, moveClock, sales } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { PosSettingsService } from './pos-settings-service.ts';

useShop();
const settings = () => PosSettingsService.getInstance();

it('starts with the defaults and keeps what is saved, normalised', () => {
  expect(settings().get()).toEqual(DEFAULT_POS_SETTINGS);
  const changed = {
    ...DEFAULT_POS_SETTINGS,
    paymentWorkflow: 'SEPARATE_BILLING_CASHIER',
    cashCollectionMode: 'DENOMINATION',
    showCashIn: false,
    showExpectedCash: true,
  };
  expect(settings().save({ ...changed, counterMode: 'KIOSK' })).toEqual(changed);
  expect(() => settings().save(undefined)).toThrow('Invalid POS settings.');
  expect(settings().get()).toEqual(changed);
  expect(queryValue('SELECT billing_workflow FROM pos_workflow_settings')).toBe('SEPARATE_COUNTERS');
});

it('gives every action a key of its own', () => {
  const cases = [
    [{ SCAN: 'F2' }, { SCAN: 'F2', NEW_BILL: 'F1' }],
    [{ SCAN: 'F12' }, { SCAN: 'F12', MANUAL_ITEM: 'F1' }],
    [{ NEW_BILL: 'F1', PAYMENT: 'f2', FLY: 'F3' }, {}],
  ];
  for (const [shortcuts, changes] of cases) {
    settings().save({ shortcuts });
    expect(settings().get().shortcuts).toEqual({ ...DEFAULT_POS_SHORTCUTS, ...changes });
  }
  execute(`UPDATE pos_settings SET shortcut_settings_json = '{"SCAN": '`);
  expect(settings().get().shortcuts).toEqual(DEFAULT_POS_SHORTCUTS);
});

it('suggests the most used manual names, whatever their case', () => {
  aSale(['Gift wrap', ' Carry bag ', 'CARRY BAG'].map((manualName) => manualRow(5, { manualName })));
  expect(settings().manualSuggestions('')).toEqual(['Carry bag', 'Gift wrap']);
  expect(settings().manualSuggestions(' WRAP ')).toEqual(['Gift wrap']);
});

it('counts the completed bills of the local day', () => {
  freezeClock('2026-09-02T23:59:00');
  aSale([manualRow(10)]);
  moveClock();
  aSale([manualRow(10)]);
  anUnpaidBill([manualRow(10)]);
  sales().cancelCompletedSale(aSale([manualRow(10)]).invoiceId);
  expect(settings().completedToday()).toBe(1);
});
