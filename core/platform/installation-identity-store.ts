import { z } from 'zod';
import { parseJson } from '#common/plain-values';
import { IDENTITY_FILE } from '#common/sync/embedded-service';
import { readTextIfPresent } from './atomic-file.ts';
import { userDataPath } from './platform.ts';
import { SecretStore } from './secret-store.ts';
import { singleInstance } from './single-instance.ts';

const identitySchema = z.object({
  shopId: z.string().min(1),
  shopCode: z.string(),
  shopName: z.string(),
  deviceId: z.string().min(1),
  deviceName: z.string(),
  cloudConfigId: z.string(),
  cloudConfigVersion: z.number(),
  cloudConfig: z.object({
    environment: z.string().optional(),
    projectId: z.string().optional(),
    operationMode: z.string().optional(),
    terminalRole: z.string().optional(),
    hubDeviceId: z.string().nullish(),
    hubHost: z.string().optional(),
    hubPort: z.number().optional(),
    hubAuthSecret: z.string().optional(),
  }),
  /** The computer made its shop itself, in the embedded cloud service. No other computer would know that shop's id. */
  selfProvisioned: z.boolean().optional(),
});

const storedSchema = z.object({
  identity: identitySchema,
  cloudServiceBaseUrl: z.string(),
  cloudServiceCertificate: z.string().optional(),
  /** Base64 of the secret store's bytes. */
  encryptedDeviceCredential: z.string().optional(),
});

export type InstallationIdentity = z.infer<typeof identitySchema>;
export type StoredInstallation = z.infer<typeof storedSchema>;

export function installationIdentityPath(): string {
  return userDataPath(IDENTITY_FILE);
}

/** Names the shop and this computer. The host writes it; the core only reads. */
export class InstallationIdentityStore {
  private endedServiceUrl: string | undefined;

  static getInstance(): InstallationIdentityStore {
    return singleInstance(InstallationIdentityStore);
  }

  /** Null before provisioning. */
  getIdentity(): InstallationIdentity | null {
    return this.read()?.identity ?? null;
  }

  /** Null when the computer made its shop itself. A replacement makes another, and must accept the backups of this one. */
  getEnrolledShopId(): string | null {
    const identity = this.getIdentity();
    return identity && !identity.selfProvisioned ? identity.shopId : null;
  }

  /** Null when it is absent or cannot be decrypted. */
  getDeviceCredential(): string | null {
    const encrypted = this.read()?.encryptedDeviceCredential;
    try {
      return encrypted ? SecretStore.getInstance().decrypt(Buffer.from(encrypted, 'base64')) : null;
    } catch {
      return null;
    }
  }

  /** Empty while there is no service to ask. */
  getCloudServiceBaseUrl(): string {
    const url = this.read()?.cloudServiceBaseUrl ?? '';
    return url === this.endedServiceUrl ? '' : url;
  }

  /** From now on any program of this computer may listen at the embedded service's address, and would be told PINs. */
  noteEmbeddedServiceEnded(): void {
    this.endedServiceUrl = this.read()?.cloudServiceBaseUrl;
  }

  /** The PEM certificate that the service at the base address must present, when one was provisioned. */
  getCloudServiceCertificate(): string | null {
    return this.read()?.cloudServiceCertificate ?? null;
  }

  private read(): StoredInstallation | undefined {
    const text = readTextIfPresent(installationIdentityPath());
    return storedSchema.safeParse(parseJson(text)).data;
  }
}
