/*
 * Turns an enrolment into the stored identity of this computer, replacing an earlier one, with the
 * token encrypted and then base64-coded so that JSON can hold it.
 */
import type { Enrolment } from '#cloud/provisioning-file';
import { writeJsonAtomically } from '#core/platform/atomic-file';
import { installationIdentityPath, type StoredInstallation } from '#core/platform/installation-identity-store';
import { getPlatform } from '#core/platform/platform';
import { SecretStore } from '#core/platform/secret-store';

/** Makes an enrolment this computer's identity, with its token encrypted. */
export function storeIdentity(enrolment: Enrolment, { selfProvisioned }: { selfProvisioned: boolean }): void {
  // Picked by name, so that the plain deviceToken does not slip into the stored identity with the
  // other fields.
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
    encryptedDeviceCredential: SecretStore.getInstance().encrypt(enrolment.deviceToken).toString('base64'),
  };
  // Encryption comes before the write, so if it throws, the earlier identity file is still there.
  writeJsonAtomically(installationIdentityPath(), stored);
}
