/*
 * Sends recovery requests under this computer's credential and hands back the answer. Without a
 * credential it throws before a request goes out.
 */
import type { RecoveryCodeCheck, RecoveryCodeRequest } from '#common/staff/shop-user';
import { cloudUrl, lenientBody, postToCloud, refusalMessage } from '#core/platform/cloud-request';
import { requireDeviceCredential } from './installation.ts';

const TIMEOUT_MS = 15_000;

/** Passes requests about PIN recovery codes to the cloud service, and its answers back, unchanged. */
export class RecoveryOtpService {
  send(input: RecoveryCodeRequest): Promise<unknown> {
    return passOn('/v1/auth/recovery/send-otp', input);
  }

  verify(input: RecoveryCodeCheck): Promise<unknown> {
    return passOn('/v1/auth/recovery/verify-otp', input);
  }
}

async function passOn(path: string, body: object): Promise<unknown> {
  const credential = requireDeviceCredential();
  const response = await postToCloud({ url: cloudUrl(path), credential, body, timeoutMs: TIMEOUT_MS });
  const answer = lenientBody(response);
  // The service's own refusal text becomes the error. When there is none, the status is given
  // instead, as in "Recovery verification failed (503).", for a failed send as well.
  if (!response.ok) {
    throw new Error(refusalMessage(answer) || `Recovery verification failed (${response.status}).`);
  }
  return answer;
}
