import { randomUUID } from 'node:crypto';
import http from 'node:http';
import { messageOf } from '#common/failure-text';
import type { ShopInfrastructureConfig } from '#common/network/configuration';
import { isRecord, parseJson } from '#common/plain-values';
import { ANSWER_SIGNATURE_HEADER, AnswerSignature } from './answer-signature.ts';
import { hubAuthHeaders, type HubRequest } from './request-signing.ts';

const AUTHENTICATION_SENTENCES = new Map([
  [
    'INVALID_SIGNATURE',
    'Main / Host connection key does not match. Copy the current Host key and Save & Apply in Cloud & Sync.',
  ],
  [
    'AUTH_EXPIRED',
    "The computers' clocks differ. Correct the date, time and time zone on both computers, then test Main / Host.",
  ],
  ['SHOP_MISMATCH', 'The Main / Host belongs to another shop. Use the Host of this shop.'],
  ['UNAUTHENTICATED', 'Main / Host authentication is missing. Re-enter the connection key in Cloud & Sync.'],
  ['REPLAY_DETECTED', 'Main / Host rejected repeated authentication. Test the connection again.'],
]);

export const OLDER_HOST =
  'Main / Host uses an older LAN API. Update both computers to the same Ormida build before using Additional System mode.';

/** What has come back for a request. Nothing in it counts before its signature has been checked. */
export interface HubAnswer {
  message: http.IncomingMessage;
  /** Begins the signature that a body of this answer must have. */
  expectSignature(): AnswerSignature;
}

/** Signs and sends a request, and answers when the status and the headers have arrived. */
export function sendToHub(
  config: ShopInfrastructureConfig,
  request: HubRequest,
  connection: Pick<http.RequestOptions, 'agent' | 'signal'>,
): Promise<HubAnswer> {
  return new Promise((resolve, reject) => {
    const { hubAuthSecret } = config;
    if (!hubAuthSecret) {
      throw new Error('Connection key is required.');
    }
    const { method, path, body } = request;
    const nonce = randomUUID();
    const headers = hubAuthHeaders(config, request, hubAuthSecret, nonce);
    if (body) {
      headers['content-type'] = 'application/json';
    }
    http
      .request({ ...connection, host: config.hubHost, port: config.hubPort, method, path, headers })
      .on('response', (message) =>
        resolve({
          message,
          expectSignature: () => new AnswerSignature(hubAuthSecret, nonce, message.statusCode ?? 0),
        }),
      )
      .on('error', reject)
      .end(body);
  });
}

export function isSuccess(status = 0): boolean {
  return status >= 200 && status <= 299;
}

/** Fails with the sentence for the user unless the body belongs to a success that the connection key has signed. */
export function requireSuccess({ message, expectSignature }: HubAnswer, body: string): void {
  const isProven = expectSignature().add(body).matches(message.headers[ANSWER_SIGNATURE_HEADER]);
  if (!isProven || !isSuccess(message.statusCode)) {
    throw new HubRefusal(message.statusCode, body, isProven);
  }
}

/** A refusal of the Main / Host. Its message is the sentence that the user sees. */
export class HubRefusal extends Error {
  readonly code: string;

  constructor(status: number | undefined, bodyText: string, isProven: boolean) {
    const parsed = parseJson(bodyText);
    const body = isRecord(parsed) ? parsed : {};
    const message = messageOf([body['message'], body['error']].find((member) => typeof member === 'string'));
    const code = typeof body['code'] === 'string' ? body['code'] : message;
    // Whoever refuses this computer's key cannot prove its own, so these codes count unsigned.
    super(AUTHENTICATION_SENTENCES.get(code) ?? (isProven ? refusalSentence(status, code, message) : OLDER_HOST));
    this.code = code;
  }
}

function refusalSentence(status: number | undefined, code: string, message: string): string {
  if (status === 404 && (!message || code === 'NOT_FOUND')) {
    return 'This LAN operation is not supported by Main / Host. Update both computers to the same Ormida build.';
  }
  if (message) {
    return message;
  }
  if (status === 401 || status === 403) {
    return "Main / Host rejected the request. Check the connection key and the computers' clocks in Cloud & Sync.";
  }
  return `Main / Host request failed (${status}). Check the Host and try again.`;
}
