import type { Enrolment } from '#cloud/provisioning-file';
import { writeJsonAtomically } from '#core/platform/atomic-file';
import {
  installationIdentityPath,
  InstallationIdentityStore,
  type StoredInstallation,
} from '#core/platform/installation-identity-store';
import { getPlatform } from '#core/platform/platform';
import { SecretStore } from '#core/platform/secret-store';

/** Makes an enrolment this computer's identity, with its token encrypted. */
export function storeIdentity(enrolment: Enrolment, { selfProvisioned }: { selfProvisioned: boolean }): void {
  const { shopId, shopCode, shopName, deviceId, deviceName, cloudConfigId, cloudConfigVersion, projectId } = enrolment;
  const stored: StoredInstallation = {
    identity: {
      shopId,
      shopCode,
      shopName,
      deviceId,
      deviceName,
      cloudConfigId,
      cloudConfigVersion,
      cloudConfig: { environment: getPlatform().environment, projectId },
      selfProvisioned,
    },
    cloudServiceBaseUrl: enrolment.serviceUrl,
    cloudServiceCertificate: enrolment.serviceCertificate,
    encryptedDeviceCredential: sealed(enrolment.deviceToken),
  };
  writeJsonAtomically(installationIdentityPath(), stored);
}

/** Each encryption gives other bytes, so a token that is stored already keeps its own and the file stays as it is. */
function sealed(deviceToken: string): string {
  const store = InstallationIdentityStore.getInstance();
  const kept = store.getDeviceCredential() === deviceToken ? store.getEncryptedDeviceCredential() : null;
  return kept ?? SecretStore.getInstance().encrypt(deviceToken).toString('base64');
}
