import { randomUUID } from 'node:crypto';
import dgram from 'node:dgram';
import { once } from 'node:events';
import net from 'node:net';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { openCloudDatabase } from '#cloud/database';
import { EMBEDDED_FOLDER_NAME } from '#cloud/data-folders';
import { enrolDevice } from '#cloud/devices';
import { type Enrolment, formatProvisioningFile, PROVISIONING_FILE_NAME } from '#cloud/provisioning-file';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { OkEnvelope } from '#common/bridge/ok-envelope';
import type { ConnectionDetails, InstallationMode } from '#common/network/configuration';
import type { ShopInfrastructureStatus } from '#common/network/infrastructure-status';
import { readTextIfPresent, writeFileAtomically, writeJsonAtomically } from '#core/platform/atomic-file';
import { installationIdentityPath, type StoredInstallation } from '#core/platform/installation-identity-store';
import type { Computer } from './computer.ts';

const PATIENCE_MS = 45_000;

/** A `useShop()` shop or a `Computer`. */
interface Installation {
  bridge: DesktopBridge;
}

export function dataOf<Data>(answer: OkEnvelope<Data>): Data {
  if (!answer.ok) {
    throw new Error(answer.error.message);
  }
  return answer.data;
}

/** Holds a port on every interface, as another program would. */
export async function occupyPort(port = 0): Promise<{ port: number; release(): Promise<unknown> }> {
  const server = net.createServer((socket) => socket.destroy());
  await once(server.listen(port, '0.0.0.0'), 'listening');
  const address = server.address();
  return {
    port: typeof address === 'object' && address ? address.port : port,
    release: () => once(server.close(), 'close'),
  };
}

export async function freePort(): Promise<number> {
  const { port, release } = await occupyPort();
  await release();
  return port;
}

/** Gives the shop in this process an identity whose cloud service cannot be reached. */
function giveOfflineIdentity(): void {
  const stored: StoredInstallation = {
    identity: {
      shopId: randomUUID(),
      shopCode: 'SHOP',
      shopName: 'Test Shop',
      deviceId: randomUUID(),
      deviceName: 'Counter',
      cloudConfigId: randomUUID(),
      cloudConfigVersion: 1,
      cloudConfig: { environment: 'LIVE', projectId: 'test-shop' },
    },
    cloudServiceBaseUrl: 'http://127.0.0.1:9',
  };
  writeJsonAtomically(installationIdentityPath(), stored);
}

/** A Main / Host gets a free port unless one is given. A `useShop()` shop without an identity gets an offline one. */
export async function chooseMode(
  { bridge }: Installation,
  mode: InstallationMode,
  details: ConnectionDetails = {},
): Promise<ShopInfrastructureStatus> {
  if (!(await bridge.activation.getInstallationIdentity())) {
    giveOfflineIdentity();
  }
  const hubPort = details.hubPort ?? (mode === 'HOST' ? await freePort() : undefined);
  await until('the sync to end', async () => !(await bridge.cloudSync.getStatus()).running);
  return dataOf(await bridge.activation.saveInstallationMode({ ...details, mode, hubPort })).runtime;
}

/** After a start: waits until the saved mode runs and, on an Additional System, its event stream is open. */
export function untilSettled({ bridge }: Installation): Promise<void> {
  return until('the saved mode to run', async () => {
    const { connection } = await bridge.cloudSync.getStatus();
    const isLinked = connection === 'NOT_REQUIRED' || connection === 'CONNECTED';
    return isLinked && (await bridge.cloudSync.testHubConnection()).ok;
  });
}

/** What a user would copy from a Main / Host to an Additional System. */
export async function connectionTo({ bridge }: Installation): Promise<Required<ConnectionDetails>> {
  const setting = await bridge.cloudSync.getLocalConfiguration();
  if (setting?.terminalRole !== 'HUB' || !setting.hubAuthSecret) {
    throw new Error('That computer is not a Main / Host.');
  }
  return { connectionKey: setting.hubAuthSecret, hubHost: '127.0.0.1', hubPort: setting.hubPort };
}

/** Answers the shop's searches for its Main / Host with a port of its own, as every account of that computer could. */
export async function misleadSearches(shopId: string, hubPort: number): Promise<{ release(): Promise<unknown> }> {
  const stranger = dgram.createSocket({ type: 'udp4', reuseAddr: true });
  const packet = JSON.stringify({ type: 'ORMIDA_HOST', shopId, hubPort });
  stranger.on('message', (_search, { port, address }) => stranger.send(packet, port, address));
  await new Promise<void>((resolve) => stranger.bind(47832, '0.0.0.0', resolve));
  return { release: () => once(stranger.close(), 'close') };
}

/** Leaves a provisioning file for the computer's next start. */
export function provision(computer: Computer, enrolment: Enrolment): Computer {
  const file = path.join(computer.userData, 'configuration', PROVISIONING_FILE_NAME);
  writeFileAtomically(file, formatProvisioningFile(enrolment));
  return computer;
}

/** Enrols a further computer in the cloud service that a running computer has embedded. */
export function enrolAt(first: Computer, name = 'Counter'): Enrolment {
  const identityFile = path.join(first.userData, 'configuration', 'installation-identity.json');
  const { cloudServiceBaseUrl }: StoredInstallation = JSON.parse(readTextIfPresent(identityFile) ?? '');
  const database = openCloudDatabase(path.join(first.userData, EMBEDDED_FOLDER_NAME));
  try {
    return enrolDevice(database, { id: randomUUID(), name }, cloudServiceBaseUrl);
  } finally {
    database.close();
  }
}

/** Starts a new computer as a connected Additional System of a Main / Host. */
export async function joinHost(host: Installation, computer: Computer, enrolment: Enrolment): Promise<Computer> {
  await provision(computer, enrolment).start();
  await chooseMode(computer, 'ADDITIONAL', await connectionTo(host));
  await untilSettled(computer);
  return computer;
}

/** Makes a running computer the Main / Host, and starts the new ones as its Additional Systems. */
export async function startShopNetwork(host: Computer, ...counters: Computer[]): Promise<void> {
  await chooseMode(host, 'HOST');
  await Promise.all(counters.map((counter, index) => joinHost(host, counter, enrolAt(host, `Counter ${index + 2}`))));
}

export async function until(what: string, isDone: () => boolean | Promise<boolean>): Promise<void> {
  const deadline = performance.now() + PATIENCE_MS;
  while (!(await isDone())) {
    if (performance.now() > deadline) {
      throw new Error(`Gave up waiting for ${what}.`);
    }
    await pause(20);
  }
}
