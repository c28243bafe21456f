/*
 * Tests a shop network of one host and its counters: joining, refusals, a damaged or reset
 * counter, races for stock, printing during an outage, and shutting a counter out. Several tests
 * turn the shared shop into the host with becomeHost, and others start all their computers
 * themselves. Further computers come from newComputer, which lists them for removal after the
 * test. A computer is provisioned before it starts, then given its mode, and is used as a counter
 * once it has settled.
 */
import { randomBytes } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { afterEach, expect, it, vi } from 'vitest';
import { parseProvisioningFile } from '#cloud/provisioning-file';
import type { LocalEvent } from '#common/network/local-event';
import { VIRTUAL_LABEL_PRINTER } from '#core/spooler/virtual-printers';
import { aProductInput, aStockedProduct } from './support/catalogue.ts';
import { useCloud } from './support/cloud.ts';
import { Computer } from './support/computer.ts';
import {
  chooseMode,
  connectionTo,
  dataOf,
  enrolAt,
  freePort,
  joinHost,
  provision,
  startShopNetwork,
  until,
  untilSettled,
} from './support/network.ts';
import { labelPrinterInput, labelService, pendingJobIds } from './support/printers.ts';
import { countRows } from './support/refusals.ts';
import { aSaleRequest, CASHIER, manualRow, rowOf } from './support/sales.ts';
import { useShop } from './support/shop.ts';
import { EMPLOYEE_PIN, hireWithLogin } from './support/sign-in.ts';
import { VirtualPrinterDesk } from './support/virtual-printer-desk.ts';

const PATIENCE_MS = 30_000;

const cloud = useCloud();
const shop = useShop();
const computers: Computer[] = [];

// splice empties the list while handing the computers over, so the next test starts with none and
// no computer is discarded twice. This also runs after a failed test.
afterEach(() => Promise.all(computers.splice(0).map((computer) => computer.discard())));

function newComputer(): Computer {
  const computer = new Computer();
  computers.push(computer);
  return computer;
}

/**
 * The returned array keeps growing as events arrive. Call this before the action of interest,
 * because events from before the subscription are not in it.
 */
function salesEventsAt({ bridge }: Computer): LocalEvent[] {
  const events: LocalEvent[] = [];
  bridge.pos.onSalesEvent((event) => events.push(event));
  return events;
}

async function becomeHost(): Promise<void> {
  cloud.enrolRunningShop();
  await chooseMode(shop, 'HOST');
}

it('finds the Main / Host by its key alone, and keeps nothing at the Additional System', async () => {
  await becomeHost();
  // The counter is given the key alone. The port is kept only to check that the counter found this
  // very host.
  const { connectionKey, hubPort } = await connectionTo(shop);
  const counter = await provision(newComputer(), cloud.enrol()).start();
  await chooseMode(counter, 'ADDITIONAL', { connectionKey });
  await untilSettled(counter);
  expect(await counter.bridge.cloudSync.getStatus()).toMatchObject({ connection: 'CONNECTED', hubPort });

  // Created through the counter but read at the host, which shows that the write was carried out
  // there.
  const product = await counter.bridge.products.create(aProductInput());
  expect(await shop.bridge.products.getById(product.id)).toEqual(product);

  // With the host down, a write must be refused and not stored at the counter for later. The empty
  // supplier search at the end confirms it.
  await shop.stop();
  await expect(counter.bridge.suppliers.create({ supplierName: 'Kanchi Weavers' })).rejects.toThrow(
    /Cannot reach Main \/ Host\..* For a save or confirmation/,
  );
  // Without the cloud, a single system has only what its own database holds.
  await cloud.stop();
  await chooseMode(counter, 'SINGLE');
  expect(await counter.bridge.products.search()).toEqual([]);
  expect(await counter.bridge.suppliers.search()).toEqual([]);
});

it('sends nobody to a backup for the damaged database of a counter, which works again without it', async () => {
  await becomeHost();
  const counter = await joinHost(shop, newComputer(), cloud.enrol());
  // The path has to be asked for while the counter still runs. It is stopped before the file is
  // overwritten.
  const { databasePath } = await counter.bridge.database.getStatus();
  await counter.stop();
  fs.writeFileSync(databasePath, 'damaged beyond repair');
  await expect(counter.start()).rejects.toThrow(/move it, .* Additional System.* Restore no backup/s);

  // With the damaged file gone, the counter starts and settles again without any restore, since
  // the shop's data is at the host.
  fs.rmSync(databasePath);
  await untilSettled(await counter.start());
});

it('tells a computer that was never enrolled to enrol', async () => {
  await becomeHost();
  const newcomer = await newComputer().start();
  const connection = await connectionTo(shop);

  // Tries the full connection details and the key alone. Both must lead to the advice to enrol,
  // and not to a complaint about the connection.
  for (const details of [connection, { connectionKey: connection.connectionKey }]) {
    await expect(chooseMode(newcomer, 'ADDITIONAL', details)).rejects.toThrow(/not enrolled.*"Adding a counter"/);
  }
});

it('tells the computer that made the shop what is wrong when it becomes a counter', async () => {
  // The first computer is started at once because it issues the enrolment for the other. The
  // second is only constructed, as its provisioning has to be there before it starts.
  const [first, main] = [await newComputer().start(), newComputer()];
  await provision(main, enrolAt(first)).start();
  await chooseMode(main, 'HOST');
  const connection = await connectionTo(main);
  const wrongKey = { connectionKey: randomBytes(32).toString('hex') };

  // The first case has the right key but a port where no host listens, the second reaches the host
  // with a wrong key, and the third has no port, so a wrong key ends in a failed search. None of
  // these refusals may spoil the correct attempt that follows.
  for (const [details, message] of [
    [{ ...connection, hubPort: await freePort() }, /^Cannot reach Main/],
    [{ ...connection, ...wrongKey }, /^Main \/ Host connection key does not match/],
    [wrongKey, /^Main \/ Host was not discovered\. Check the connection key/],
  ] as const) {
    await expect(chooseMode(first, 'ADDITIONAL', details)).rejects.toThrow(message);
  }
  await chooseMode(first, 'ADDITIONAL', connection);
  await untilSettled(first);
});

it("keeps the shop's copy in the first computer's cloud service when that computer, now a counter, is reset", async () => {
  const [first, main] = [await newComputer().start(), newComputer()];
  await provision(main, enrolAt(first)).start();
  await chooseMode(main, 'HOST');
  await main.bridge.suppliers.create({ supplierName: 'Kanchi Weavers' });
  // The sync has to finish before the reset, because the copy it makes is what the first computer
  // is refilled from at the end.
  await until('the sync to end', async () => !dataOf(await main.bridge.cloudSync.syncNow()).running);
  await chooseMode(first, 'ADDITIONAL', await connectionTo(main));
  await untilSettled(first);

  // Read before the reset, since a changed runId is how the relaunch is recognised. Connecting
  // fails while the computer is down, so those errors are swallowed and the next poll tries again.
  const runId = first.runId;
  await first.bridge.database.factoryReset({ confirmation: 'RESET' });
  await until('the relaunch', async () => {
    await first.connect().catch(() => undefined);
    return first.runId !== runId;
  });
  await chooseMode(first, 'SINGLE');
  // The supplier was created at the other computer, and the reset emptied this one. Finding it
  // here means that the shop's copy outlived the reset.
  await until('the refill', async () => (await first.bridge.suppliers.search()).length === 1);
});

it('sells each unit once when two counters race for it', async () => {
  await becomeHost();
  const { items } = aStockedProduct({ quantity: 10 });
  const counters = await Promise.all(
    [newComputer(), newComputer()].map((computer) => joinHost(shop, computer, cloud.enrol())),
  );

  for (const item of items) {
    const sale = aSaleRequest([rowOf([item])]);
    // Both counters send the same request for the same unit. One of them is bound to be rejected,
    // so allSettled is used where Promise.all would throw.
    const outcomes = await Promise.allSettled(counters.map(({ bridge }) => bridge.pos.completeSale(sale)));
    // Sorting the outcomes makes it irrelevant which counter won.
    expect(outcomes.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  }
  // Ten units give ten invoices, so the ten refused attempts left none behind.
  expect(countRows('sales_invoices')).toBe(items.length);
});

it('hears of the labels that a counter printed while it was down, though the counter has restarted since', async () => {
  await becomeHost();
  const counter = await joinHost(shop, newComputer(), cloud.enrol());
  const desk = new VirtualPrinterDesk(counter.spoolFolder);
  await counter.bridge.barcodeCenter.savePrinter(labelPrinterInput());
  aStockedProduct({ quantity: 2 });
  desk.setFault(VIRTUAL_LABEL_PRINTER, 'HOLD');
  // Not awaited yet: the held printer keeps the job open while the host is stopped. The promise is
  // awaited once the fault is cleared.
  const printing = counter.bridge.barcodeCenter.printJobs({ ids: pendingJobIds() });
  // Waits until the host has both labels down as being printed. Stopping it earlier could cut off
  // the reservation and not the report.
  await until('the reservation', () => labelService().getQueue('PRINTING').length === 2);

  await shop.stop();
  desk.clearFaults();
  expect(await printing).toMatchObject({ success: true, data: { status: 'COMPLETED' } });
  // The restart drops whatever the counter held in memory, so the outcome of the print must have
  // been stored to reach the host later.
  await counter.restart();
  await shop.start();

  await until('the report', () => labelService().getQueue('PRINTED').length === 2);
  // One job for the two labels shows that the late report did not cause a second print.
  expect(desk.labelJobs()).toHaveLength(1);
});

it('shares bills but not sign-ins between two computers, and reconnects after a restart', async () => {
  const [host, counter] = [await newComputer().start(), newComputer()];
  await startShopNetwork(host, counter);
  // Both listeners are in place before the bill is written, so neither computer can miss the first
  // event.
  const [atHost, atCounter] = [salesEventsAt(host), salesEventsAt(counter)];

  const { saleId } = await counter.bridge.pos.createBill({ items: [manualRow(499)], cashier: CASHIER });
  await host.bridge.pos.recordPayment({ saleId, idempotencyKey: 'payment', method: 'CASH', amount: 499 });
  const identity = await counter.bridge.activation.getInstallationIdentity();
  const bothEvents = [
    { eventType: 'SALE_AWAITING_PAYMENT', entityId: saleId, sourceDeviceId: identity?.deviceId },
    { eventType: 'PAYMENT_COMPLETED', entityId: saleId },
  ];
  // The bill is written at the counter and paid at the host, and each must hear of both. Matching
  // whole arrays also fixes the order and rules out further events.
  await vi.waitFor(() => expect([atHost, atCounter]).toMatchObject([bothEvents, bothEvents]), PATIENCE_MS);

  const cashier = await hireWithLogin(host, 'CASHIER');
  const administrator = await hireWithLogin(host, 'ADMIN', { name: 'Meena' });
  // A different person signs in at each computer. The checks below fail if the second sign-in
  // replaces the first.
  await host.bridge.employee.verifyPin({ employeeId: cashier.id, pin: EMPLOYEE_PIN });
  await counter.bridge.employee.verifyPin({ employeeId: administrator.id, pin: EMPLOYEE_PIN });
  expect((await counter.bridge.accessControl.get()).activeUserId).toBe(administrator.accessUserId);
  expect((await host.bridge.accessControl.get()).activeUserId).toBe(cashier.accessUserId);

  expect(await host.stop()).toBe(0);
  await host.start();
  // The same array has been listening since before the restart, so exactly one more event is
  // expected after the two for the bill.
  await vi.waitFor(
    () => expect(atCounter).toMatchObject([...bothEvents, { eventType: 'HUB_RECONNECTED' }]),
    PATIENCE_MS,
  );
  expect(await counter.bridge.pos.getSale(saleId)).toEqual(await host.bridge.pos.getSale(saleId));
});

it('shuts a lost counter out once the connection key is changed and its enrolment replaced', async () => {
  const host = await provision(newComputer(), cloud.enrol('Main')).start();
  await chooseMode(host, 'HOST');
  // Kept in a variable because its deviceId is named later as the enrolment to replace.
  const enrolment = cloud.enrol();
  const lost = await joinHost(host, newComputer(), enrolment);
  const administrator = await hireWithLogin(host, 'ADMIN');
  await host.bridge.suppliers.create({ supplierName: 'Kanchi Weavers' });

  await until('the sync to end', async () => !dataOf(await host.bridge.cloudSync.syncNow()).running);
  const setting = (await host.bridge.cloudSync.getLocalConfiguration()) ?? expect.unreachable();
  // Changes the key alone and keeps the host's other settings. Sixteen random bytes give a key of
  // 32 hex characters.
  dataOf(await host.bridge.cloudSync.configureLocal({ ...setting, hubAuthSecret: randomBytes(16).toString('hex') }));
  const out = path.join(cloud.folder, 'successor.json');
  await cloud.operate('enrol', 'Successor', '--replace', enrolment.deviceId, '--out', out);

  const { activation, employee, suppliers } = lost.bridge;
  // The requests are wrapped in functions so that each is sent only when its turn comes. A read, a
  // PIN check and a write must all be refused for the old key.
  for (const request of [
    () => suppliers.search(),
    () => employee.verifyPin({ employeeId: administrator.id, pin: EMPLOYEE_PIN }),
    () => employee.save({ name: 'Intruder', roleId: 'ROLE_ADMIN' }),
  ]) {
    await expect(request()).rejects.toThrow('connection key does not match');
  }
  // This refusal has another cause than the ones above: the enrolment was replaced. It comes back
  // as an error in the answer, so it is matched and not caught.
  const login = await activation.erpLogin({ userId: administrator.id, pin: EMPLOYEE_PIN });
  expect(login).toMatchObject({ error: { message: expect.stringContaining('not enrolled') } });
  await chooseMode(lost, 'SINGLE');
  // On its own the lost computer finds no supplier, although the host has one.
  expect(await suppliers.search()).toEqual([]);

  // The successor joins with the file written by the replacement and sees the host's one supplier,
  // so the new key and enrolment work together.
  const successor = await joinHost(host, newComputer(), parseProvisioningFile(fs.readFileSync(out, 'utf8')));
  expect(await successor.bridge.suppliers.search()).toHaveLength(1);
});
