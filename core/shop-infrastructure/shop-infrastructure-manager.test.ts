/*
 * Drives the manager through the bridge that the screens use and through direct calls, against a
 * test cloud, real configuration files and, for the most part, real ports. A test sets up an
 * identity, picks a mode or plants its files, and then checks what runs, what is refused and what
 * is left on disk. Several tests depend on exact timing within the lifecycle chain, so an added or
 * removed `await` can change what they prove.
 */
import { once } from 'node:events';
import fs from 'node:fs';
import net from 'node:net';
import { describe, expect, it, vi } from 'vitest';
import type { MultiSystemConfiguration } from '#common/network/configuration';
import type { LocalEvent } from '#common/network/local-event';
import { refuseWrites } from '#core/database/connection';
import { resolveShopInfrastructureConfig } from '#core/installation/infrastructure-config';
import { MachineConfigurationStore } from '#core/installation/machine-configuration-store';
import { LocalHubDiscoveryResponder } from '#core/local-hub/hub-discovery';
import { LocalHubServer } from '#core/local-hub/local-hub-server';
import { log } from '#core/logging/log';
import { writeJsonAtomically } from '#core/platform/atomic-file';
import { userDataPath } from '#core/platform/platform';
import { aStockedProduct } from '#tests/support/catalogue';
import { useCloud } from '#tests/support/cloud';
import {
  chooseMode,
  connectionTo,
  dataOf,
  freePort,
  misleadSearches,
  occupyPort,
  untilSettled,
} from '#tests/support/network';
import { anExchange, aReservedCredit, aSale, aSaleRequest, CASHIER, manualRow, rowOf } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { withProvenHost } from './host-probe.ts';
import { ShopInfrastructureManager } from './shop-infrastructure-manager.ts';

const cloud = useCloud();
const shop = useShop();

/**
 * These are functions so that the instance and the paths are looked up while a test runs, not when
 * the module loads.
 */
const manager = () => ShopInfrastructureManager.getInstance();
const modeFile = () => userDataPath('configuration', 'installation-mode.json');
const settingFile = () => userDataPath('configuration', 'multi-system.json');
const bothFiles = () => [modeFile(), settingFile()].map((file) => fs.readFileSync(file, 'utf8'));
const sell = () => manager().posRoute('complete-sale', aSaleRequest([manualRow(120)]));

/**
 * It names a host, so `withProvenHost` probes that address directly. A test that blanks `hubHost`
 * goes through the search instead.
 */
const ADDITIONAL: MultiSystemConfiguration = {
  operationMode: 'MULTI_TERMINAL',
  terminalRole: 'GENERAL',
  hubHost: '127.0.0.1',
  hubPort: 47831,
  hubAuthSecret: 'key',
  hubDeviceId: null,
};

describe('starting', () => {
  it('stays idle until a mode is chosen, and refuses work while it is applied', async () => {
    const { deviceId } = cloud.enrolRunningShop();
    await manager().start();
    // Without an engine an automatic request falls back to `status()` and resolves, whereas
    // `syncNow` below is an error: someone asked for that one.
    expect(await manager().requestAutomaticSync()).toMatchObject({ connection: 'DISCONNECTED', hubPort: null });
    await expect(sell()).rejects.toThrow('Shop infrastructure is not initialized.');
    expect(await shop.bridge.cloudSync.syncNow()).toEqual({
      ok: false,
      error: { code: 'REQUEST_FAILED', message: 'Sync engine is not initialized.' },
    });

    const applied = shop.bridge.activation.saveInstallationMode('SINGLE');
    // The chain runs its action in a `then`, one microtask after the call. Giving way once lets
    // `transitioning` become true, so the sale meets that refusal and not the one for a missing
    // configuration.
    await Promise.resolve();
    await expect(sell()).rejects.toThrow('Computer mode is being applied.');
    expect(dataOf(await applied)).toMatchObject({
      configuration: { mode: 'SINGLE', deviceId },
      runtime: { connection: 'NOT_REQUIRED', enabled: true, bootstrap: { state: 'NEW_SHOP' } },
    });
    await expect(sell()).resolves.toMatchObject({ grandTotal: 120 });
  });

  it('trusts the network setting over a stale mode file, and reads a plain key and an older role', async () => {
    cloud.enrolRunningShop();
    MachineConfigurationStore.getInstance().save('SINGLE');
    // Written past `SavedMode.save`, which would have brought the mode file into line as well. The
    // two now disagree: one says SINGLE, the other describes an Additional System.
    writeJsonAtomically(settingFile(), { ...ADDITIONAL, terminalRole: 'INVENTORY', hubPort: await freePort() });
    await manager().start();

    expect(await shop.bridge.activation.getInstallationMode()).toMatchObject({ mode: 'ADDITIONAL' });
    expect(manager().getLocalConfiguration()).toMatchObject({ terminalRole: 'GENERAL', hubAuthSecret: 'key' });
    // An engine does exist here, built with `ownsCloud` false, so these values come from the
    // engine and not from `NO_SYNC_STATUS`.
    expect(manager().status()).toMatchObject({ enabled: false, cloud: 'NOT_CONFIGURED' });
  });

  it('completes a lone mode file with its defaults, except that of an Additional System', async () => {
    cloud.enrolRunningShop();
    // The default port may be in use on this computer.
    vi.spyOn(LocalHubServer.prototype, 'start').mockResolvedValue();
    MachineConfigurationStore.getInstance().save('ADDITIONAL');
    await manager().start();
    expect(manager().getLocalConfiguration()).toBeNull();

    MachineConfigurationStore.getInstance().save('HOST');
    // The second start has an effect only because the first left `config` null. Once a
    // configuration and a gateway are set, `start` does nothing.
    await manager().start();
    // No port or key was given, so both are defaults: the key is 64 hexadecimal digits, which is
    // 32 bytes.
    expect(await connectionTo(shop)).toMatchObject({
      hubPort: 47831,
      connectionKey: expect.stringMatching(/^[0-9a-f]{64}$/),
    });
  });

  it('ignores a mode chosen for another computer and a setting that breaks a rule', () => {
    cloud.enrolRunningShop();
    MachineConfigurationStore.getInstance().save('HOST');
    // The second enrolment gives this computer another identity, so the mode saved just above now
    // belongs to a different one.
    cloud.enrolRunningShop();
    expect(MachineConfigurationStore.getInstance().get()).toBeNull();

    // The range is 1024 to 65535, so the first two miss it by one at either end. The others are a
    // fraction and a number written as text. Nothing has been started, so there is no running
    // configuration to answer in place of the rejected file.
    for (const hubPort of [1023, 65536, 47831.5, '47831']) {
      writeJsonAtomically(settingFile(), { ...ADDITIONAL, hubPort });
      expect(manager().getLocalConfiguration()).toBeNull();
    }
  });

  it("lets this computer's setting remove a key that was provisioned", () => {
    const identity = { shopId: 'shop', deviceId: 'till', cloudConfig: { hubAuthSecret: 'provisioned' } };
    // A null key counts as a decision and wins over the provisioned one, while a blank host counts
    // as missing and becomes the loopback address.
    expect(
      resolveShopInfrastructureConfig(identity, { ...ADDITIONAL, hubHost: ' ', hubAuthSecret: null }),
    ).toMatchObject({ hubHost: '127.0.0.1', hubAuthSecret: null });
  });

  it('still sells when the port is taken at start-up, without reporting a running hub', async () => {
    cloud.enrolRunningShop();
    const { hubPort } = await chooseMode(shop, 'HOST');
    await shop.stop();
    const other = await occupyPort(hubPort ?? 0);
    const errors = vi.spyOn(log, 'error');
    await shop.start();
    // `hubError` keeps silent about a missing server while a mode is being applied, so the status
    // is read only after the failure has been logged.
    await vi.waitFor(
      () => expect(errors).toHaveBeenCalledWith('[Hub] Infrastructure startup failed', expect.anything()),
      10_000,
    );

    const hubError = `Local Hub is not running. Check that port ${hubPort} is free, then use Save & Apply.`;
    expect(manager().status()).toMatchObject({ hubMode: 'STOPPED', connection: 'DISCONNECTED', hubError });
    await expect(manager().testHubConnection()).rejects.toThrow(hubError);
    // `startParts` sets `config` before it tries the server, and `requireActive` asks for no more
    // than that, so the sale goes through although the failed start never set a gateway.
    await expect(sell()).resolves.toMatchObject({ grandTotal: 120 });
    await other.release();
  });

  it('quits quietly while the start is still asking the cloud', async () => {
    cloud.enrolRunningShop();
    MachineConfigurationStore.getInstance().save('SINGLE');
    const started = manager().start();
    // One microtask later the start is under way and waiting for the cloud. The database is closed
    // in the meantime, and `startOwnedSync` then skips the seeding and the engine instead of
    // failing on it.
    await Promise.resolve();
    await shop.stop();
    await expect(started).resolves.toBeUndefined();
  });
});

describe('applying a mode', () => {
  it('keeps the key of a Main / Host encrypted and unchanged until the computer becomes a single system', async () => {
    cloud.enrolRunningShop();
    await chooseMode(shop, 'HOST');
    const { connectionKey, hubPort } = await connectionTo(shop);
    expect(bothFiles().join()).not.toContain(connectionKey);

    // No key is passed, so the new setting has to take over the stored one, which `thisComputer`
    // supplies as `presentKey`.
    await chooseMode(shop, 'HOST', { hubPort });
    await shop.restart();
    await untilSettled(shop);
    expect(await connectionTo(shop)).toMatchObject({ connectionKey, hubPort });
    expect(await manager().testHubConnection()).toEqual({
      ok: true,
      message: `Local Hub is running on port ${hubPort}.`,
    });

    // The port is passed on purpose to show that a single system ignores it: 5000 goes in and the
    // default 47831 is stored.
    await chooseMode(shop, 'SINGLE', { hubPort: 5000 });
    expect(manager().getLocalConfiguration()).toMatchObject({ hubAuthSecret: null, hubPort: 47831 });
  });

  it('refuses a bad setting and changes nothing', async () => {
    cloud.enrolRunningShop();
    await chooseMode(shop, 'HOST');
    const own = await connectionTo(shop);
    const before = bothFiles();
    // The early rows fail on their own fields. 22 rupee signs are only 22 characters but 66 bytes
    // in UTF-8, so the limit of 64 is one of bytes. An empty host leads to a search that finds
    // nobody. The last two rows reach the hub of this same computer, first with a wrong key and
    // then with the right one, which reveals that it would become its own counter.
    const refusals: [object, string][] = [
      [{ terminalRole: 'INVENTORY' }, 'Select a valid computer mode.'],
      [{ hubPort: 80 }, 'Hub port must be between 1024 and 65535.'],
      [{ hubAuthSecret: ' ' }, 'Connection key is required.'],
      [{ hubAuthSecret: '₹'.repeat(22) }, 'Connection key cannot exceed 64 characters.'],
      [{ hubHost: 'http://127.0.0.1' }, 'Enter only the Main / Host IP or computer name'],
      [{ hubHost: '127.0.0.1:47831' }, 'Enter only the Main / Host IP or computer name'],
      [{ hubHost: '' }, 'Main / Host was not discovered.'],
      [{ hubPort: own.hubPort }, 'Main / Host connection key does not match.'],
      [{ hubPort: own.hubPort, hubAuthSecret: own.connectionKey }, 'This connection points to the same installation.'],
    ];
    for (const [fields, message] of refusals) {
      await expect(manager().configureLocal({ ...ADDITIONAL, ...fields })).rejects.toThrow(message);
    }
    // The screen's route passes through `settingOfMode`, which has its own message for a blank
    // key. The direct call above reports "Connection key is required." instead.
    await expect(chooseMode(shop, 'ADDITIONAL', { connectionKey: ' ' })).rejects.toThrow(
      'Enter the Main / Host connection key.',
    );
    expect(bothFiles()).toEqual(before);
    // Every refusal comes before `switchTo`, so the running hub was not stopped for it.
    expect(manager().status().hubMode).toBe('RUNNING');
  });

  it('takes no new key that can be guessed, and keeps one that is in use', async () => {
    cloud.enrolRunningShop();
    const inUse = { ...ADDITIONAL, terminalRole: 'HUB', hubPort: await freePort() };
    // Planted straight in the file, so that a short key is already in use before `configureLocal`
    // sees it.
    writeJsonAtomically(settingFile(), inUse);
    await manager().start();

    // Forty zeros are long enough but still refused, so length alone does not make a key
    // acceptable.
    for (const hubAuthSecret of ['1234', 'Meera Textiles 2026', '0'.repeat(40)]) {
      await expect(manager().configureLocal({ ...inUse, hubAuthSecret })).rejects.toThrow('Press "Generate"');
    }
    // The key equals the stored `presentKey`, so the rule for new keys does not apply to it.
    await manager().configureLocal(inUse);
    await chooseMode(shop, 'HOST', { hubPort: inUse.hubPort });
    expect(await connectionTo(shop)).toMatchObject({ connectionKey: 'key' });
  });

  it('takes nobody on its computer who passes everything on for the Main / Host', async () => {
    const { shopId } = cloud.enrolRunningShop();
    // Keeps the real Main / Host from answering searches, so that the only answer is the
    // misleading one.
    vi.spyOn(LocalHubDiscoveryResponder.prototype, 'start').mockReturnValue();
    await chooseMode(shop, 'HOST');
    const { connectionKey, hubPort } = await connectionTo(shop);
    // Pipes both directions to the real hub, so the key is accepted and the reply is genuine. Only
    // the address and port in that reply can give the relay away.
    const relay = net.createServer((socket) => socket.pipe(net.connect(hubPort, '127.0.0.1')).pipe(socket));
    const relayPort = await freePort();
    await once(relay.listen(relayPort, '0.0.0.0'), 'listening');
    const stranger = await misleadSearches(shopId, relayPort);

    const proposed = { ...ADDITIONAL, hubHost: '', hubAuthSecret: connectionKey };
    // The search found `relayPort`, but the hub behind it names its own `hubPort`. `probeHost`
    // compares the two and refuses.
    await expect(withProvenHost(proposed, { shopId, deviceId: 'counter' })).rejects.toThrow('is not the Main / Host.');
    await stranger.release();
    relay.close();
  });

  it('waits for a running sync and a safety backup', async () => {
    cloud.enrolRunningShop();
    await chooseMode(shop, 'SINGLE');
    // Left unawaited, so that the engine still reports `running` when the change of mode checks
    // it.
    const sync = manager().syncNow();
    await expect(manager().configureInstallationMode('HOST')).rejects.toThrow('Cloud synchronization is in progress.');
    expect(await sync).toMatchObject({ cloud: 'ONLINE' });

    const allowWrites = refuseWrites();
    await expect(manager().configureInstallationMode('HOST')).rejects.toThrow(/^Ormida is taking a safety backup/);
    allowWrites();
    // `requireWritable` threw before any part was stopped, so the single system can sell again at
    // once, without a restart.
    await expect(sell()).resolves.toMatchObject({ grandTotal: 120 });
  });

  it('puts both files back, present or absent, when the port is taken', async () => {
    cloud.enrolRunningShop();
    const { port: hubPort, release } = await occupyPort();
    // The outcome of the rollback comes first and the cause of the failure last, so the pattern
    // checks both and their order.
    const rolledBack = /^Computer mode was not changed\. The previous configuration has been restored\. .*EADDRINUSE/;

    await expect(chooseMode(shop, 'HOST', { hubPort })).rejects.toThrow(rolledBack);
    // Neither file existed before, so putting things back means clearing both. The rollback counts
    // as a success although it then finds no mode to start.
    expect([modeFile(), settingFile()].filter(fs.existsSync)).toEqual([]);

    await chooseMode(shop, 'SINGLE');
    await expect(chooseMode(shop, 'HOST', { hubPort })).rejects.toThrow(rolledBack);
    expect(bothFiles().map((content) => JSON.parse(content))).toMatchObject([
      { mode: 'SINGLE' },
      { operationMode: 'SINGLE_TERMINAL' },
    ]);
    await expect(sell()).resolves.toMatchObject({ grandTotal: 120 });
    await release();
  });
});

it('tells sales listeners of sales alone, even past a listener that fails', async () => {
  await chooseMode(shop, 'SINGLE');
  const heard: LocalEvent[] = [];
  // Subscribed ahead of the recording listener, so that its failure would silence the other if
  // publishing stopped at the first error.
  manager().subscribeSalesEvents(() => {
    throw new Error('The window has gone.');
  });
  manager().subscribeSalesEvents((event) => heard.push(event));

  // Takes sequence 1 without being heard, which is why the sale has 2 and the bill 3. The failed
  // cancellation uses up no number, so the released credit has 4.
  await manager().publishDemoEvent();
  const { invoiceId } = await sell();
  const bill = await manager().createSalesBill({ items: [manualRow(499)], cashier: CASHIER });
  await expect(manager().cancelSale('unknown')).rejects.toThrow();
  const credit = aReservedCredit(anExchange(aSale([rowOf(aStockedProduct().items.slice(0, 1))]).invoiceId));
  await manager().releaseExchangeCredit(credit.exchangeReservationToken);

  // Matching an array also compares its length, so a demo event that got through would fail here.
  expect(heard).toMatchObject([
    { eventType: 'PAYMENT_COMPLETED', entityId: invoiceId, sequence: 2 },
    { eventType: 'SALE_AWAITING_PAYMENT', entityId: bill.saleId, sequence: 3, payload: { status: 'AWAITING_PAYMENT' } },
    { eventType: 'EXCHANGE_CREDIT_RELEASED', entityType: 'EXCHANGE', entityId: '', version: 1, sequence: 4 },
  ]);
});

it('shows the screens who this computer is, and none of its secrets', async () => {
  expect(await shop.bridge.activation.getInstallationIdentity()).toBeNull();
  const { shopName, deviceId, projectId } = cloud.enrolRunningShop();
  const file = userDataPath('configuration', 'installation-identity.json');
  const stored = JSON.parse(fs.readFileSync(file, 'utf8'));
  // Plants a key in the stored identity, as otherwise its absence from the answer would prove
  // nothing.
  stored.identity.cloudConfig.hubAuthSecret = 'provisioned-key';
  writeJsonAtomically(file, stored);

  const identity = await shop.bridge.activation.getInstallationIdentity();
  expect(identity).toMatchObject({ shopName, deviceId, cloudConfig: { projectId } });
  // Searches the whole serialized answer without regard to case, so a field whose name contains
  // "credential" fails as well as the planted key.
  expect(JSON.stringify(identity)).not.toMatch(/provisioned-key|credential/i);
});
