import { existsSync, rmSync } from 'node:fs';
import { EMBEDDED_FOLDER_NAME } from '#cloud/data-folders';
import { hasCloudDatabase, openCloudDatabase } from '#cloud/database';
import { deviceOfToken } from '#cloud/devices';
import { type Enrolment, parseProvisioningFile, PROVISIONING_FILE_NAME } from '#cloud/provisioning-file';
import { messageOf } from '#common/failure-text';
import { installationModeFromLocal } from '#common/network/configuration';
import { oweCloudEverything } from '#core/database/cloud-copy';
import { keepsLoginsAtService, oweExchangeAgain } from '#core/erp-login/exchange-record';
import { LocalInfrastructureStore } from '#core/installation/local-infrastructure-store';
import { log } from '#core/logging/log';
import { readTextIfPresent } from '#core/platform/atomic-file';
import type { DesktopShell } from '#core/platform/desktop-shell';
import { FULL_DISK_ADVICE, isDiskFull } from '#core/platform/full-disk';
import { installationIdentityPath, InstallationIdentityStore } from '#core/platform/installation-identity-store';
import { getPlatform, userDataPath } from '#core/platform/platform';
import { SecretStore } from '#core/platform/secret-store';
import { startCloudThread } from './cloud-thread.ts';
import { storeIdentity } from './identity-file.ts';

type ErrorDisplay = Pick<DesktopShell, 'showErrorBox'>;

export interface Provisioning {
  /** Stops the embedded cloud service, where one runs. */
  stop(): Promise<void>;
}

const NOTHING_TO_STOP: Provisioning = { stop: () => Promise.resolve() };

/**
 * Gives this computer its installation identity: the one of a waiting provisioning file, the one it was enrolled with
 * earlier, or that of its own embedded cloud service. A host calls it once it holds the single-instance lock.
 */
export async function provisionInstallation(shell: ErrorDisplay): Promise<Provisioning> {
  if (SecretStore.getInstance().hasDamagedKey()) {
    await warn(shell, "This computer's key is damaged", damagedKeyAdvice());
    return NOTHING_TO_STOP;
  }
  await adoptProvisioningFile(shell);
  const identity = InstallationIdentityStore.getInstance().getIdentity();
  if (!identity && existsSync(installationIdentityPath())) {
    // It may have been an enrolled counter. Quietly making a new shop would offer anyone "Create Administrator".
    throw new Error(
      `${installationIdentityPath()} is damaged. Enrol this computer again or, if it runs the shop's cloud service ` +
        'itself, delete that file.',
    );
  }
  if (identity && !identity.selfProvisioned) {
    return NOTHING_TO_STOP;
  }
  try {
    return await runEmbeddedService(identity?.shopId);
  } catch (failure) {
    if (!identity) {
      throw new Error(`The shop could not be set up on this computer. ${messageOf(failure)}`, { cause: failure });
    }
    const consequence = 'Users who have signed in here before can still work offline.';
    await warn(
      shell,
      "The shop's cloud service could not start",
      isDiskFull(failure, userDataPath())
        ? [FULL_DISK_ADVICE, consequence]
        : [messageOf(failure), consequence, freshStartAdvice()],
    );
    return NOTHING_TO_STOP;
  }
}

function damagedKeyAdvice(): string[] {
  const identity = InstallationIdentityStore.getInstance().getIdentity();
  const enrolling = identity && !identity.selfProvisioned ? ', enrol this computer again under its present id' : '';
  return [
    'Nobody can sign in until it is replaced. No business data is lost.',
    `Close Ormida ERP, delete ${getPlatform().keyVault.place}${enrolling} and start it again. Users and PINs stay as ` +
      "they are. Enter the AI key and the shop network's connection key again, if you use them.",
  ];
}

function freshStartAdvice(): string {
  return (
    `If the service's data is lost and you have no copy, start it afresh: close Ormida ERP, move the folder ` +
    `${userDataPath(EMBEDDED_FOLDER_NAME)} aside if it is there, and delete ${installationIdentityPath()}. The next ` +
    'start asks for a new administrator and keeps the business data. Then enrol every counter again.'
  );
}

async function runEmbeddedService(shopId: string | undefined): Promise<Provisioning> {
  const thread = await startCloudThread({ folder: userDataPath(EMBEDDED_FOLDER_NAME), shopId });
  try {
    storeIdentity(thread.enrolment, { selfProvisioned: true });
    return thread;
  } catch (failure) {
    await thread.stop();
    throw failure;
  }
}

async function adoptProvisioningFile(shell: ErrorDisplay): Promise<void> {
  const file = userDataPath('configuration', PROVISIONING_FILE_NAME);
  try {
    const content = readTextIfPresent(file);
    if (content === null) {
      return;
    }
    const enrolment = parseProvisioningFile(content);
    const current = InstallationIdentityStore.getInstance().getIdentity();
    const changesShop = current !== null && current.shopId !== enrolment.shopId;
    if (changesShop && !current.selfProvisioned && !isCounter()) {
      // Its books would join those of the other shop.
      throw new Error(
        "It belongs to another shop than this computer. If this shop's cloud service was started afresh, delete " +
          `${installationIdentityPath()} and start Ormida ERP again.`,
      );
    }
    if (current?.selfProvisioned && wasIssuedHere(enrolment)) {
      throw new Error(
        'This computer runs the cloud service itself. Take the file to the computer that it was made for.',
      );
    }
    const keepsLogins = current?.selfProvisioned || keepsLoginsAtService();
    if (current && keepsLogins && !changesShop && current.deviceId !== enrolment.deviceId) {
      // As a further computer, it could no longer change the logins of its own staff.
      throw new Error(
        `It was made for a further computer. Enrol this one with --replace ${current.deviceId}. If it takes the place ` +
          `of the computer that the file names, delete ${installationIdentityPath()} and start Ormida ERP again.`,
      );
    }
    if (current && !changesShop) {
      // The service may have moved, as a copy that lacks what this computer has sent since.
      oweCloudEverything();
      oweExchangeAgain();
    }
    storeIdentity(enrolment, { selfProvisioned: false });
    if (changesShop) {
      // The mode was chosen for its former shop. Left a single system, it would merge its trial data into this one.
      new LocalInfrastructureStore().clear();
    }
  } catch (failure) {
    const advice = 'Nothing was changed. Replace the file with a new one, or delete it.';
    await warn(shell, 'The provisioning file could not be used', [file, messageOf(failure), advice]);
    return;
  }
  try {
    rmSync(file);
  } catch (failure) {
    const advice = 'This computer is enrolled. The file is a key to the shop: delete it yourself.';
    await warn(shell, 'The provisioning file could not be deleted', [messageOf(failure), advice]);
  }
}

function isCounter(): boolean {
  const configuration = new LocalInfrastructureStore().get();
  return configuration !== null && installationModeFromLocal(configuration) === 'ADDITIONAL';
}

/** A file from a service that has moved away names the same shop, but a token that only that service knows. */
function wasIssuedHere({ deviceToken }: Enrolment): boolean {
  const folder = userDataPath(EMBEDDED_FOLDER_NAME);
  if (!hasCloudDatabase(folder)) {
    return false;
  }
  try {
    const database = openCloudDatabase(folder);
    const device = deviceOfToken(database, deviceToken);
    database.close();
    return device !== undefined;
  } catch {
    // Its data is lost, which may be why the service moved.
    return false;
  }
}

async function warn(shell: ErrorDisplay, title: string, paragraphs: string[]): Promise<void> {
  log.error(`[Provisioning] ${title}.`, paragraphs.join(' '));
  await shell.showErrorBox(title, paragraphs.join('\n\n'));
}
