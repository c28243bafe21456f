/*
 * Checks how a computer comes by its identity over several starts, and what it does with
 * provisioning files, backups, lost data and damaged keys. Each call of provisionAgain stands for
 * one start: it stops the embedded service of the last one, provisions, and returns the identity
 * then in force. The cloud fixture is a service apart from the embedded one, so its enrolments
 * count as coming from elsewhere. A refused file or a service that cannot start shows up in
 * shop.host.errorBoxes, while a damaged identity makes provisioning reject.
 */
import { once } from 'node:events';
import fs from 'node:fs';
import http from 'node:http';
import path from 'node:path';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { openCloudDatabase } from '#cloud/database';
import { listen } from '#cloud/http/listener';
import { runOperatorCommand } from '#cloud/operator/command-line';
import { formatProvisioningFile, parseProvisioningFile, type Enrolment } from '#cloud/provisioning-file';
import { backupTo } from '#core/database/backup-file';
import { CloudErpLoginService } from '#core/erp-login/cloud-erp-login-service';
import { keepsLoginsAtService, oweExchangeAgain } from '#core/erp-login/exchange-record';
import { ExpenseService } from '#core/expense/expense-service';
import { LocalInfrastructureStore } from '#core/installation/local-infrastructure-store';
import { log } from '#core/logging/log';
import { postToCloud } from '#core/platform/cloud-request';
import { installationIdentityPath, InstallationIdentityStore } from '#core/platform/installation-identity-store';
import { userDataPath } from '#core/platform/platform';
import { useCloud } from '#tests/support/cloud';
import { chooseMode, occupyPort, until, untilSettled } from '#tests/support/network';
import { anOpenShift } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { hireEmployee } from '#tests/support/staff';
import { cloudTables, localTables } from '#tests/support/sync';
import { storeIdentity } from './identity-file.ts';
import { provisionInstallation, type Provisioning } from './provision.ts';

const shop = useShop();
const cloud = useCloud();
/**
 * Set only by provisionAgain and cleared by stopProvisioning. It stays undefined when provisioning
 * rejects, as there is then nothing to stop.
 */
let running: Provisioning | undefined;

afterEach(stopProvisioning);

/**
 * Also called within tests that copy or damage the service's files, which must not be in use at
 * that time. A second call does nothing.
 */
async function stopProvisioning(): Promise<void> {
  await running?.stop();
  running = undefined;
}

/**
 * The old service has to end first, because the new one opens the same data folder.
 */
async function provisionAgain() {
  await stopProvisioning();
  running = await provisionInstallation(shop.host);
  return InstallationIdentityStore.getInstance().getIdentity();
}

const logins = () => CloudErpLoginService.getInstance();
const aCashExpense = (expenseTypeName: string) =>
  ExpenseService.getInstance().save({ expenseTypeName, amount: 50, paymentMode: 'CASH', expenseDate: Date.now() });
const provisioningFile = () => userDataPath('configuration', 'provisioning.json');

/**
 * The configuration folder may not exist yet, and a file dropped earlier is overwritten.
 */
function dropProvisioningFile(content: string): void {
  fs.mkdirSync(path.dirname(provisioningFile()), { recursive: true });
  fs.writeFileSync(provisioningFile(), content);
}

test('a new computer makes its own shop and finds it again at the next start', async () => {
  const identity = await provisionAgain();
  expect(identity).toMatchObject({
    selfProvisioned: true,
    cloudConfigVersion: 1,
    cloudConfig: { projectId: expect.any(String) },
  });
  await logins().createAdmin({ name: 'Asha', pin: '4821' });

  // The second start hands the stored shopId to the embedded service and stores its enrolment
  // again, so equality here covers the device and the configuration as well as the shop.
  expect(await provisionAgain()).toEqual(identity);
  expect(await logins().users()).toMatchObject([{ name: 'Asha' }]);
  expect(shop.host.errorBoxes).toEqual([]);
});

test('a computer accepts the backups of its shop, of a self-made one, and any when it has made its shop itself', async () => {
  const backUp = async (name: string) => {
    const file = path.join(shop.folder, name);
    await backupTo(file);
    return file;
  };
  // The answer is queued before the call, which takes it as the file chosen in the dialog.
  const select = (file: string) => {
    shop.host.dialogAnswers.push(file);
    return shop.bridge.database.selectRestore();
  };
  await provisionAgain();
  const selfMade = await backUp('self-made');
  const { shopId } = cloud.enrolRunningShop();
  const enrolled = await backUp('enrolled');
  // A backup made under a self-made identity carries no shop id, so there is nothing to compare
  // with the enrolled shop.
  expect(await select(selfMade)).toMatchObject({ metadata: { shopId: null } });
  expect(await select(enrolled)).toMatchObject({ metadata: { shopId } });

  // Only the shop id differs from a proper enrolment, so the refusal can come from nothing else.
  storeIdentity({ ...cloud.enrol(), shopId: 'another' }, { selfProvisioned: false });
  await expect(select(enrolled)).rejects.toThrow('different shop');
  // The service of that shop is lost, and this computer has started one afresh.
  fs.rmSync(installationIdentityPath());
  await provisionAgain();
  expect(await select(enrolled)).toMatchObject({ metadata: { shopId } });
});

test('enrolling a second computer opens the running embedded service to it once its port is free, over HTTPS only', async () => {
  await provisionAgain();
  await logins().createAdmin({ name: 'Asha', pin: '4821' });
  // The port is taken before the enrolment names it, so the running service's first attempt to
  // listen there has to fail.
  const otherProgram = await occupyPort();
  const reported = vi.spyOn(log, 'error');
  const url = `https://127.0.0.1:${otherProgram.port}`;
  const out = path.join(shop.folder, 'counter.json');
  await runOperatorCommand(['enrol', 'Counter 2', '--url', url, '--out', out, '--data', userDataPath('cloud')]);

  // The failure travels from the worker as a message, and startCloudThread passes its text to
  // log.error as the second argument.
  await vi.waitFor(
    () => expect(reported).toHaveBeenCalledWith(expect.anything(), expect.stringContaining('EADDRINUSE')),
    20_000,
  );
  await otherProgram.release();
  // From here the process plays the second computer, while the embedded service of the first still
  // runs in its thread. Provisioning is not run again, as that would stop the service.
  storeIdentity(parseProvisioningFile(fs.readFileSync(out, 'utf8')), { selfProvisioned: false });
  await vi.waitFor(async () => expect(await logins().users()).toMatchObject([{ name: 'Asha' }]), 20_000);
  await expect(fetch(url.replace('https', 'http'))).rejects.toThrow();
});

test('the provisioned certificate is trusted for its service alone, and no other certificate for that service', async () => {
  const listener = await listen({ database: cloud.database, reportFailure: console.error }, '0.0.0.0', 0);
  onTestFinished(() => listener.close());
  const url = listener.url.replace('0.0.0.0', '127.0.0.1');
  const enrolment = cloud.enrol();
  // Each call stores a changed identity but sends the same request to the same listener, so the
  // outcome depends on the stored address and certificate alone.
  const askAs = (changes: Partial<Enrolment>) => {
    storeIdentity({ ...enrolment, ...changes }, { selfProvisioned: false });
    return postToCloud({
      url: `${url}/v1/mobile-auth/users`,
      credential: enrolment.deviceToken,
      body: {},
      timeoutMs: 20_000,
    });
  };
  // Yields a well-formed certificate of another service. It has to be read before askAs overwrites
  // the identity.
  await provisionAgain();
  const otherCertificate = InstallationIdentityStore.getInstance().getCloudServiceCertificate() ?? '';

  expect((await askAs({ serviceUrl: url })).status).toBe(200);
  const refusal = 'not the one that this computer was enrolled with';
  // The listener shows the enrolled certificate, but the identity names port 1 as its service, so
  // that certificate does not count for this address.
  await expect(askAs({ serviceUrl: 'https://127.0.0.1:1' })).rejects.toThrow(refusal);
  await expect(askAs({ serviceUrl: url, serviceCertificate: otherCertificate })).rejects.toThrow(refusal);
});

test('a provisioning file replaces a self-made identity, is deleted, and leaves no token in the clear', async () => {
  await provisionAgain();
  const enrolment = cloud.enrol();
  dropProvisioningFile(formatProvisioningFile(enrolment));

  // The embedded database does not know the token, and the shop differs, so neither the check for
  // a file issued here nor the one for a further computer applies.
  expect(await provisionAgain()).toMatchObject({
    shopId: enrolment.shopId,
    deviceId: enrolment.deviceId,
    selfProvisioned: false,
  });
  expect(await logins().users()).toEqual([]);
  expect(fs.existsSync(provisioningFile())).toBe(false);
  expect(fs.readFileSync(installationIdentityPath(), 'utf8')).not.toContain(enrolment.deviceToken);
  // Adoption replaces the identity only. The data of the former embedded service stays on the
  // disk.
  expect(fs.existsSync(userDataPath('cloud', 'cloud.db'))).toBe(true);
});

test('a computer that runs the service refuses a file of that service, and follows it when it has moved', async () => {
  const identity = await provisionAgain();
  const out = path.join(shop.folder, 'counter.json');
  const moved = path.join(shop.folder, 'moved');
  // Issues a file from the service data in the given folder and leaves it where the next start
  // looks. The output is removed so that the following enrolment can use the same path.
  const dropFileOf = async (folder: string, name: string, ...options: string[]) => {
    const args = ['enrol', name, '--url', 'https://shop.example:47833', '--out', out, '--data', folder];
    await runOperatorCommand([...args, ...options]);
    dropProvisioningFile(fs.readFileSync(out, 'utf8'));
    fs.rmSync(out);
  };
  // The token is found in the embedded database itself, so the file must be meant for some other
  // computer.
  await dropFileOf(userDataPath('cloud'), 'Counter 2');
  expect(await provisionAgain()).toEqual(identity);
  expect(shop.host.errorBoxes).toEqual([expect.stringContaining('runs the cloud service itself')]);
  // The commands below that pass no --data are to find this computer's service by way of this
  // variable.
  vi.stubEnv('ORMIDA_APP_DATA', shop.folder);
  const inItsOwnPlace = ['enrol', 'Counter 3', '--replace', identity?.deviceId ?? '', '--out', out];
  await expect(runOperatorCommand(inItsOwnPlace)).rejects.toThrow('is this computer itself');

  await stopProvisioning();
  // Copied while the service is stopped. Tokens issued from the copy afterwards are unknown to the
  // original, which is how a moved service is told from the local one.
  fs.cpSync(userDataPath('cloud'), moved, { recursive: true });
  // Without --replace the file names a new device of the same shop. A computer that keeps its own
  // logins refuses that and names the id to replace.
  await dropFileOf(moved, 'Main');
  expect(await provisionAgain()).toEqual(identity);
  expect(shop.host.errorBoxes[1]).toContain(`--replace ${identity?.deviceId}`);
  // With --replace the device id stays the same, so the file is accepted and the computer no
  // longer counts as self-provisioned.
  await dropFileOf(moved, 'Main', '--replace', identity?.deviceId ?? '');
  expect(await provisionAgain()).toMatchObject({ deviceId: identity?.deviceId, selfProvisioned: false });

  await expect(runOperatorCommand(['list'])).rejects.toThrow('service is at https://shop.example:47833');
});

test('a service that went off-site as an older copy hears what was booked, withdrawn and dismissed since', async () => {
  // Restarting the shop after provisioning lets it work with the identity just stored, and waiting
  // until it settles keeps its opening traffic out of the steps that follow.
  const startDay = async () => {
    await provisionAgain();
    await shop.restart();
    await untilSettled(shop);
  };
  const moved = path.join(shop.folder, 'moved');
  const identity = await provisionAgain();
  await logins().createAdmin({ name: 'Asha', pin: '4821' });
  await chooseMode(shop, 'SINGLE');
  const ravi = hireEmployee();
  anOpenShift();
  const tea = aCashExpense('Tea');
  await shop.bridge.cloudSync.syncNow();
  await vi.waitFor(async () => expect(await logins().users()).toMatchObject([{ name: 'Asha' }, { name: 'Ravi' }]));
  await stopProvisioning();
  // The copy knows Tea as booked and Ravi as employed. What follows reaches only the original
  // service, so the copy falls behind.
  fs.cpSync(userDataPath('cloud'), moved, { recursive: true });

  await startDay();
  ExpenseService.getInstance().cancel(tea.id);
  aCashExpense('Milk');
  await shop.bridge.employee.delete(ravi.id);
  await vi.waitFor(async () => expect(await logins().users()).toMatchObject([{ name: 'Asha' }]));
  await shop.bridge.cloudSync.syncNow();
  // The state that both sides must show in the end: Tea cancelled, Milk booked and Ravi gone.
  const books = localTables();

  const database = openCloudDatabase(moved);
  const service = await listen({ database, reportFailure: console.error }, '127.0.0.1', 0);
  // The listener closes before the database that it reads from, even if closing it fails.
  onTestFinished(() => service.close().finally(() => database.close()));
  const out = path.join(shop.folder, 'main.json');
  const replaced = ['--replace', identity?.deviceId ?? '', '--url', service.url];
  await runOperatorCommand(['enrol', 'Main', ...replaced, '--out', out, '--data', moved]);
  dropProvisioningFile(fs.readFileSync(out, 'utf8'));
  // Adopting a file of the same shop marks all books and the logins as owed again. Without that,
  // the copy would never hear of changes already sent to the original.
  await startDay();
  await vi.waitFor(async () => expect(await logins().users()).toMatchObject([{ name: 'Asha' }]));
  // The start may have begun a sync of its own, so the one asked for below waits for its end.
  await until('the sync to end', async () => !(await shop.bridge.cloudSync.getStatus()).running);
  await shop.bridge.cloudSync.syncNow();
  // Comparing both with the earlier books shows that the copy caught up and that the local tables
  // did not change in the process.
  expect([localTables(), cloudTables({ database })]).toEqual([books, books]);

  hireEmployee();
  await shop.bridge.cloudSync.syncNow();
  // The computer is no longer self-provisioned, so this record alone makes it refuse the file of a
  // further till. It has to hold even while an exchange is owed.
  await vi.waitFor(() => expect(keepsLoginsAtService()).toBe(true));
  // As by a change of the staff while the service cannot be reached.
  oweExchangeAgain();
  fs.rmSync(out);
  await runOperatorCommand(['enrol', 'Till 2', '--url', service.url, '--out', out, '--data', moved]);
  dropProvisioningFile(fs.readFileSync(out, 'utf8'));
  expect(await provisionAgain(), 'with the file of a new till').toMatchObject({ deviceId: identity?.deviceId });
});

test('a computer keeps its mode under a new key, but is asked for it again in another shop', async () => {
  // The mode is chosen before the file is adopted and read after a full stop and start, so the
  // result is what adoption left in the store.
  const modeAfter = async (enrolment: Enrolment) => {
    await chooseMode(shop, 'SINGLE');
    dropProvisioningFile(formatProvisioningFile(enrolment));
    await provisionAgain();
    await shop.stop();
    await shop.start();
    return (await shop.bridge.activation.getInstallationMode())?.mode;
  };
  await provisionAgain();
  // The first enrolment leads from the self-made shop to another one, which clears the mode. The
  // second stays in that shop, so SINGLE survives.
  expect(await modeAfter(cloud.enrol())).toBeUndefined();
  expect(await modeAfter(cloud.enrol())).toBe('SINGLE');
});

test('a counter is enrolled in the new cloud service of its shop as it was in the old one', async () => {
  cloud.enrolRunningShop();
  // These settings make the computer an additional terminal. Any other enrolled computer would be
  // refused a file of another shop, because its books would join those of that shop.
  new LocalInfrastructureStore().save({
    operationMode: 'MULTI_TERMINAL',
    terminalRole: 'GENERAL',
    hubHost: '127.0.0.1',
    hubPort: 47831,
    hubAuthSecret: null,
    hubDeviceId: null,
  });
  // The recreated service has a new shop id, so adoption treats this as a change of shop and
  // clears the settings saved above.
  await cloud.remove();
  await cloud.create();
  const enrolment = cloud.enrol();
  dropProvisioningFile(formatProvisioningFile(enrolment));
  expect(await provisionAgain()).toMatchObject({ deviceId: enrolment.deviceId });
  expect(new LocalInfrastructureStore().get()).toBeNull();
});

// Each row gives a text that the error must contain and the damage that causes it. In the last row
// the file can still be read, and it is the comparison with the current shop that refuses it.
test.each<[string, (file: string, enrolment: Enrolment) => string]>([
  ['incomplete', (file) => file.slice(0, -20)],
  ['"serviceCertificate"', (file) => file.replace('BEGIN CERTIFICATE', 'BEGIN')],
  ['"serviceUrl"', (file) => file.replace('127.0.0.1', '192.168.1.10')],
  ['another shop', (file, { shopId }) => file.replace(shopId, 'elsewhere')],
])('a provisioning file refused for %s changes nothing', async (reason, damage) => {
  const { deviceId } = cloud.enrolRunningShop();
  const enrolment = cloud.enrol();
  dropProvisioningFile(damage(formatProvisioningFile(enrolment), enrolment));

  expect(await provisionAgain()).toMatchObject({ deviceId });
  expect(shop.host.errorBoxes).toEqual([expect.stringContaining(reason)]);
  // The message is shown on the screen, so it may explain the damage but not quote the key from
  // the file.
  expect(shop.host.errorBoxes.join()).not.toContain(enrolment.deviceToken);
  expect(fs.existsSync(provisioningFile())).toBe(true);
});

test('without its embedded service, the till signs in offline and tells the former port no PIN and no key', async () => {
  await provisionAgain();
  const { userId } = await logins().createAdmin({ name: 'Asha', pin: '4821' });
  await chooseMode(shop, 'SINGLE');
  await untilSettled(shop);
  // The address is noted while the service runs, so that another server can take exactly this port
  // once it has stopped.
  const { hostname, port } = new URL(InstallationIdentityStore.getInstance().getCloudServiceBaseUrl());
  await stopProvisioning();
  fs.writeFileSync(userDataPath('cloud', 'cloud.db'), 'damaged beyond repair');
  const asked = vi.fn();
  // Notes the address of each HTTP request that arrives. It listens before the next start, so the
  // till meets it wherever it still tries the old port.
  const stranger = http.createServer((request, response) => response.end(asked(request.url)));
  onTestFinished(() => void stranger.close());
  await once(stranger.listen(Number(port), hostname), 'listening');

  await provisionAgain();
  // The failed start is only a warning here, since the computer already has an identity and its
  // users can go on offline.
  expect(shop.host.errorBoxes).toEqual([expect.stringContaining('not a database')]);
  await expect(logins().login({ userId, pin: '4821' })).rejects.toThrow('The cloud service cannot be reached.');
  expect(await shop.bridge.cloudSync.syncNow()).toMatchObject({ data: { cloud: 'OFFLINE', unreachable: true } });
  expect(asked).not.toHaveBeenCalled();
  expect(await logins().login({ userId, pin: '4821', offline: true })).toMatchObject({ roleCode: 'ADMIN' });
});

// The last row writes a sound database with the wrong shop in it. It is caught because
// provisioning hands the stored shopId to the service.
test.each<[string, (file: string) => void]>([
  ['is gone', (file) => fs.rmSync(file)],
  ['is empty', (file) => fs.truncateSync(file)],
  ["is another shop's", (file) => fs.writeFileSync(file, cloud.database.serialize())],
])("no new shop is made when the service's file %s, until the identity is deleted", async (_name, lose) => {
  const identity = await provisionAgain();
  await logins().createAdmin({ name: 'Asha', pin: '4821' });
  await stopProvisioning();
  lose(userDataPath('cloud', 'cloud.db'));

  expect(await provisionAgain()).toEqual(identity);
  expect(shop.host.errorBoxes).toEqual([expect.stringContaining(`delete ${installationIdentityPath()}`)]);
  // A service that quietly began anew would let whoever comes first make themselves administrator.
  await expect(logins().createAdmin({ name: 'Stranger', pin: '1111' })).rejects.toThrow();

  // Follows the advice from the error box. With no identity file left, provisioning passes no
  // shopId, and a new shop may be made.
  fs.rmSync(userDataPath('cloud'), { recursive: true });
  fs.rmSync(installationIdentityPath());
  await provisionAgain();
  expect(await logins().createAdmin({ name: 'Asha', pin: '4821' })).toMatchObject({ roleCode: 'ADMIN' });
});

test('an emptied key is named, and deleting it lets everyone sign in again', async () => {
  await provisionAgain();
  const { userId } = await logins().createAdmin({ name: 'Asha', pin: '4821' });
  const keyPath = userDataPath('configuration', 'secret-store.key');
  fs.truncateSync(keyPath);
  await shop.restart();

  await provisionAgain();
  // For an enrolled counter, the advice to enrol again would stand between the path and these last
  // words. This computer is self-provisioned, so the two meet directly.
  expect(shop.host.errorBoxes).toEqual([expect.stringContaining(`delete ${keyPath} and start it again`)]);
  fs.rmSync(keyPath);
  // The embedded service hands over its enrolment at each start, so the token is encrypted afresh
  // and nothing from the old key is needed.
  await provisionAgain();
  expect(await logins().login({ userId, pin: '4821' })).toMatchObject({ roleCode: 'ADMIN' });
});

test('a damaged identity is not replaced by a new shop', async () => {
  cloud.enrolRunningShop();
  // The file exists but yields no identity. Provisioning must tell this from a new computer, which
  // has no such file.
  fs.writeFileSync(installationIdentityPath(), '{');
  await expect(provisionAgain()).rejects.toThrow('is damaged');
});
