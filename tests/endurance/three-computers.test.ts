/*
 * Trades on three computers while the host is killed again and again, then proves that no
 * confirmed sale was lost or doubled. In each round bills are written at one counter and paid at
 * another until the kill, after which the host restarts and its database is audited. Counters
 * keeps what the two counters were told, and the end of the test compares this with the host's
 * history, cash session and database. Payments without an answer are carried from one round to the
 * next, so the queue must be worked off before the totals are compared.
 */
import { execFile } from 'node:child_process';
import { randomInt } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { promisify } from 'node:util';
import { expect, it, vi } from 'vitest';
import type { PaymentRequest } from '#common/sales/bill-requests';
import type { Computer } from '../support/computer.ts';
import { chooseMode, connectionTo, dataOf, freePort, untilSettled } from '../support/network.ts';
import { EMPLOYEE_PIN, hireWithLogin, OWNER } from '../support/sign-in.ts';
import { expectSyncToSettle, newComputer, ROUNDS, untilKilled } from './crash-rounds.ts';
import { auditDatabase, Trader } from './trader.ts';

const OPERATOR_COMMAND = path.resolve(import.meta.dirname, '../../cloud/cli.ts');
const PATIENCE_MS = 45_000;
const HOST_IS_GONE = 'Cannot reach Main / Host.';
const BILLS_BEFORE_A_KILL = 5;

// The limit grows with the rounds: ten of them would give 120 s + 10 × 45 s = 570 s.
vi.setConfig({ testTimeout: 120_000 + ROUNDS * 45_000 });

/** Takes the steps of "Adding a counter" in docs/installing.md. */
async function addCounter(main: Computer, name: string, serviceUrl: string): Promise<Computer> {
  // Waits for the command to exit, because the file it leaves in the main computer's folder is
  // moved next.
  await promisify(execFile)(process.execPath, [OPERATOR_COMMAND, 'enrol', name, '--url', serviceUrl], {
    cwd: main.folder,
    env: { ...process.env, ORMIDA_APP_DATA: main.folder },
  });

  const counter = newComputer();
  const keyFile = path.join(counter.folder, 'ormida-erp', 'configuration', 'provisioning.json');
  fs.mkdirSync(path.dirname(keyFile), { recursive: true });
  // Moving the file leaves the folder free for the next counter's enrolment. It has to be in place
  // before the counter starts, which takes it in and removes it, as the check below shows.
  fs.renameSync(path.join(main.folder, 'provisioning.json'), keyFile);
  await counter.start();
  expect(fs.existsSync(keyFile)).toBe(false);

  await signIn(counter, OWNER.name, OWNER.pin);
  // Only the key is passed on, without the port, so the counter has to find the host by itself.
  const { connectionKey } = await connectionTo(main);
  await chooseMode(counter, 'ADDITIONAL', { connectionKey });
  await untilSettled(counter);
  return counter;
}

async function signIn({ bridge }: Computer, name: string, pin: string): Promise<void> {
  // A name that is not offered yet throws, which makes waitFor try again. Only after 45 seconds
  // does it become a failure.
  const user = await vi.waitFor(async () => {
    const users = dataOf(await bridge.activation.erpLoginUsers());
    return users.find((offered) => offered.name === name) ?? expect.unreachable(`${name} is not offered.`);
  }, PATIENCE_MS);
  dataOf(await bridge.activation.erpLogin({ userId: user.id, pin }));
}

/** A billing counter and a cashier at work, and what each was told has been recorded. */
class Counters {
  readonly billed: string[] = [];
  readonly paid: string[] = [];
  cashTaken = 0;
  private readonly billing: Computer;
  private readonly cashier: Computer;
  private readonly trader: Trader;
  /**
   * The payment request that was sent but not yet answered. It outlives a kill, so the next
   * attempt sends the same sale, amount and idempotency key.
   */
  private unanswered: PaymentRequest | undefined;

  constructor(billing: Computer, cashier: Computer, trader: Trader) {
    this.billing = billing;
    this.cashier = cashier;
    this.trader = trader;
  }

  async writeBill(): Promise<void> {
    const { bridge } = this.billing;
    // An empty shelf is a failure here. A round starts with 300 new units and a bill takes at most
    // three, which is enough for 100 bills, while the kill is due soon after five payments.
    const row = (await this.trader.rowFromShelf(bridge)) ?? expect.unreachable('The shelf is empty.');
    const { saleId } = await bridge.pos.createBill({ items: [row], cashier: 'Meena' });
    // Reached only when the answer arrived. A bill that was stored but whose answer was lost is
    // missing from this list, yet can still turn up in the payment queue.
    this.billed.push(saleId);
  }

  /** A payment that got no answer is asked for again, as it was. False when no bill is waiting. */
  async takePayment(): Promise<boolean> {
    this.unanswered ??= await this.nextPayment();
    if (!this.unanswered) {
      return false;
    }
    // If the host dies during this call, the error skips the lines below: the request stays
    // outstanding, and neither the list nor the cash total counts it.
    const { saleId, amount } = await this.cashier.bridge.pos.recordPayment(this.unanswered);
    this.unanswered = undefined;
    this.paid.push(saleId);
    this.cashTaken += amount;
    return true;
  }

  private async nextPayment(): Promise<PaymentRequest | undefined> {
    const [bill] = await this.cashier.bridge.pos.paymentQueue();
    return bill && { saleId: bill.id, idempotencyKey: bill.id, method: 'CASH', amount: bill.grandTotal };
  }
}

async function killInMidTrade(main: Computer, counters: Counters): Promise<void> {
  // Counted from the payments already made: with 12 paid so far, the kill waits for the 17th.
  const enough = counters.paid.length + BILLS_BEFORE_A_KILL;
  await vi.waitUntil(() => counters.paid.length >= enough, { timeout: PATIENCE_MS, interval: 5 });
  // Up to 49 ms of random delay lets the kill fall at different points of a bill or payment.
  await pause(randomInt(50));
  await main.kill();
}

it('has every confirmed sale once after the Main / Host was killed in mid-trade', async () => {
  const main = await newComputer().start();
  await main.bridge.employee.createBootstrapAdmin(OWNER);
  await chooseMode(main, 'HOST');
  const serviceUrl = `https://127.0.0.1:${await freePort()}`;
  const billing = await addCounter(main, 'Billing counter', serviceUrl);
  const cashier = await addCounter(main, 'Cashier', serviceUrl);
  await hireWithLogin(main, 'BILLING', { name: 'Meena' });
  await signIn(billing, 'Meena', EMPLOYEE_PIN);
  await hireWithLogin(main, 'CASHIER', { name: 'Ravi' });
  await signIn(cashier, 'Ravi', EMPLOYEE_PIN);

  const trader = await Trader.openShop(main);
  const counters = new Counters(billing, cashier, trader);
  for (let round = 0; round < ROUNDS; round++) {
    await trader.buy(300);
    await Promise.all([
      untilKilled(() => counters.writeBill(), HOST_IS_GONE),
      untilKilled(() => counters.takePayment(), HOST_IS_GONE),
      killInMidTrade(main, counters),
    ]);
    await main.start();
    await Promise.all([main, billing, cashier].map(untilSettled));
    auditDatabase(main, { saleIds: counters.paid, purchaseIds: trader.purchaseIds });
  }
  await signIn(cashier, 'Ravi', EMPLOYEE_PIN);
  while (await counters.takePayment()) {
    // The queue is worked off, with any bill whose answer never reached the billing counter.
  }

  const { billed, paid } = counters;
  const { summary } = await main.bridge.pos.salesHistory({ start: 0, end: Date.now() + 1 });
  expect(new Set(paid).size).toBe(paid.length);
  expect(paid).toEqual(expect.arrayContaining(billed));
  // Each kill may cut off the answer to one bill, which is then paid without being in the billed
  // list. With 60 confirmed bills and three rounds, 60 to 63 payments are accepted.
  expect(paid.length - billed.length, 'bills that were never confirmed').toBeLessThanOrEqual(ROUNDS);
  expect(summary).toMatchObject({ invoice_count: paid.length, cash_total: counters.cashTaken });
  expect(await cashier.bridge.pos.getCashSession()).toMatchObject({ cashSales: counters.cashTaken });
  auditDatabase(main, { saleIds: paid, purchaseIds: trader.purchaseIds });
  await expectSyncToSettle(main);
});
