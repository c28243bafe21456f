import http from 'node:http';
import { messageOf } from '#common/failure-text';
import type { ShopInfrastructureConfig } from '#common/network/configuration';
import { isRecord, parseJson } from '#common/plain-values';
import { hubAuthHeaders, type HubRequest } from './request-signing.ts';

const AUTHENTICATION_SENTENCES = new Map([
  [
    'INVALID_SIGNATURE',
    'Main / Host connection key does not match. Copy the current Host key and Save & Apply in Cloud & Sync.',
  ],
  ['AUTH_EXPIRED', "The computers' clocks differ. Correct the date and time on both computers, then test Main / Host."],
  ['SHOP_MISMATCH', 'The Main / Host belongs to another shop. Use the Host of this shop.'],
  ['UNAUTHENTICATED', 'Main / Host authentication is missing. Re-enter the connection key in Cloud & Sync.'],
  ['REPLAY_DETECTED', 'Main / Host rejected repeated authentication. Test the connection again.'],
]);

/** Signs and sends a request, and answers when the status and the headers have arrived. */
export function sendToHub(
  config: ShopInfrastructureConfig,
  request: HubRequest,
  connection: Pick<http.RequestOptions, 'agent' | 'signal'>,
): Promise<http.IncomingMessage> {
  return new Promise((resolve, reject) => {
    if (!config.hubAuthSecret) {
      throw new Error('Connection key is required.');
    }
    const { method, path, body } = request;
    const headers = hubAuthHeaders(config, request, config.hubAuthSecret);
    if (body) {
      headers['content-type'] = 'application/json';
    }
    http
      .request({ ...connection, host: config.hubHost, port: config.hubPort, method, path, headers }, resolve)
      .on('error', reject)
      .end(body);
  });
}

export function isSuccess(status = 0): boolean {
  return status >= 200 && status <= 299;
}

/** The sentence that the user sees for a refusal of the Main / Host. */
export function responseError(status: number | undefined, bodyText: string): Error {
  const parsed = parseJson(bodyText);
  const body = isRecord(parsed) ? parsed : {};
  const message = messageOf([body['message'], body['error']].find((member) => typeof member === 'string'));
  const code = typeof body['code'] === 'string' ? body['code'] : message;
  return new Error(AUTHENTICATION_SENTENCES.get(code) ?? refusalSentence(status, code, message));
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
