import fc from 'fast-check';
import { expect, it } from 'vitest';
import { PAYMENT_MODES } from '#common/sales/bill';
import { getDatabase } from '#core/database/connection';
import { checkMoneyInvariants } from '#tests/support/money-invariants';
import { freezeClock } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { checkStockInvariants } from '#tests/support/stock-invariants';
import { type Choices, type Outcome, Shopkeeper } from '#tests/support/shopkeeper';

useShop();

const WEIGHT_OF_ACTION = {
  receive: 3,
  sell: 6,
  sendToCashier: 4,
  pay: 4,
  cancel: 2,
  edit: 3,
  exchange: 5,
  moveCash: 2,
  changeShift: 2,
  setClock: 1,
} as const;
type Action = keyof typeof WEIGHT_OF_ACTION;

const ACTIONS = Object.keys(WEIGHT_OF_ACTION) as Action[];
const rarely = fc.integer({ min: 0, max: 7 }).map((draw) => draw === 7);

const anyStep = fc.tuple(
  fc.constantFrom(...ACTIONS.flatMap((action) => Array<Action>(WEIGHT_OF_ACTION[action]).fill(action))),
  fc.record<Choices>({
    which: fc.nat(11),
    quantity: fc.integer({ min: 1, max: 3 }),
    paise: fc.integer({ min: 1, max: 3000 }),
    mode: fc.constantFrom(...PAYMENT_MODES),
    either: fc.boolean(),
    cashReturn: fc.constantFrom(0, 0, 0, 2000, 4999),
    repriced: rarely,
    carelessly: rarely,
  }),
);

it('loses no unit and no paisa over random trading days', () => {
  const seen = new Set<`${Action} ${Outcome}`>();
  const playDays = (steps: [Action, Choices][]): void => {
    freezeClock();
    const shopkeeper = new Shopkeeper();
    for (const [action, choices] of steps) {
      seen.add(`${action} ${shopkeeper[action](choices)}`);
      shopkeeper.books.check();
      checkStockInvariants();
      checkMoneyInvariants();
    }
  };

  fc.assert(
    fc.property(fc.array(anyStep, { maxLength: 120, size: 'max' }), (steps) => {
      // Every run, and every attempt to shrink a failing one, starts from the same empty shop.
      getDatabase().exec('BEGIN');
      try {
        playDays(steps);
      } finally {
        getDatabase().exec('ROLLBACK');
      }
    }),
    { seed: 20260902, numRuns: 20 },
  );

  const refusable = ACTIONS.filter((action) => action !== 'receive' && action !== 'setClock');
  const wanted = [...ACTIONS.map((action) => `${action} done`), ...refusable.map((action) => `${action} refused`)];
  expect([...seen]).toEqual(expect.arrayContaining(wanted));
});
