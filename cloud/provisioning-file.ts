import { X509Certificate } from 'node:crypto';
import { z } from 'zod';
import { parseJson } from '#common/plain-values';
import { isSafeServiceUrl } from './service-address.ts';

export const PROVISIONING_FILE_NAME = 'provisioning.json';
export const MAX_NAME_LENGTH = 200;

const FORMAT = { format: 'ORMIDA_PROVISIONING', formatVersion: 1 } as const;

const text = z.string().trim().min(1).max(MAX_NAME_LENGTH);
const enrolmentShape = z.object({
  shopId: text,
  shopCode: text,
  shopName: text,
  deviceId: text,
  deviceName: text,
  deviceToken: z.base64url().min(32).max(200),
  cloudConfigId: text,
  cloudConfigVersion: z.int().min(1),
  projectId: text,
  serviceUrl: z.string().refine(isSafeServiceUrl),
  serviceCertificate: z.string().refine(isCertificate),
});
const fileShape = z.object({
  format: z.literal(FORMAT.format),
  formatVersion: z.literal(FORMAT.formatVersion),
  ...enrolmentShape.shape,
});

/** Everything a computer needs to act for the shop. The token in it is a secret. */
export type Enrolment = z.infer<typeof enrolmentShape>;

export function formatProvisioningFile(enrolment: Enrolment): string {
  return `${JSON.stringify({ ...FORMAT, ...enrolmentShape.parse(enrolment) }, null, 2)}\n`;
}

/** Its failures name a field but never quote the file, which holds the token. */
export function parseProvisioningFile(content: string): Enrolment {
  // trim() also removes the byte order mark that Windows editors add.
  const parsed = fileShape.safeParse(parseJson(content.trim()));
  if (parsed.success) {
    return parsed.data;
  }
  const field = parsed.error.issues[0]?.path[0];
  throw new Error(
    field === undefined
      ? 'It is incomplete or not a provisioning file.'
      : `Its "${String(field)}" is missing or invalid.`,
  );
}

function isCertificate(pem: string): boolean {
  try {
    return new X509Certificate(pem).raw.length > 0;
  } catch {
    return false;
  }
}
