import { X509Certificate } from 'node:crypto';
import { request as requestOverHttp, type IncomingMessage } from 'node:http';
import { request as requestOverHttps, type RequestOptions } from 'node:https';
import type { Socket } from 'node:net';
import { TLSSocket } from 'node:tls';
import { isRecord, parseJson, trimmedText } from '#common/plain-values';
import { ExchangeTime } from './exchange-time.ts';
import { InstallationIdentityStore } from './installation-identity-store.ts';

const MAX_ANSWER_BYTES = 64 * 1024 * 1024;
const UNREACHABLE = 'The cloud service cannot be reached. Check the network and the Main / Host, then try again.';
const ANOTHER_SERVICE =
  'What answers in place of the cloud service is not the one that this computer was enrolled with. Enrol it again, or ' +
  'except Ormida ERP from the virus scanner that looks into encrypted connections.';
/** The codes of the operating system, such as ECONNREFUSED, and not those of Node.js. */
const BROKEN_CONNECTION = /^E(?!RR_)/;

interface CloudRequest {
  url: string;
  credential: string;
  body: unknown;
  /** Covers the whole exchange, reading the answer included, but for the time that a slow line needs. */
  timeoutMs: number;
}

export interface CloudAnswer {
  status: number;
  ok: boolean;
  text: string;
}

/** The base address, less one trailing "/", followed by the path. */
export function cloudUrl(path: string, baseUrl = InstallationIdentityStore.getInstance().getCloudServiceBaseUrl()) {
  return baseUrl.replace(/\/$/, '') + path;
}

/**
 * Posts JSON with the device credential. Any status is an answer; only a broken or timed-out exchange fails.
 * Redirects are not followed, so the credential goes nowhere else.
 */
export async function postToCloud({ url, credential, body, timeoutMs }: CloudRequest): Promise<CloudAnswer> {
  const target = URL.parse(url);
  if (!target) {
    throw new Error(UNREACHABLE);
  }
  const send = target.protocol === 'https:' ? requestOverHttps : requestOverHttp;
  const content = Buffer.from(JSON.stringify(body ?? {}));
  const time = new ExchangeTime(timeoutMs);
  const options: RequestOptions = {
    method: 'POST',
    headers: { 'content-type': 'application/json', authorization: `Bearer ${credential}` },
    // A pooled connection could have been verified under other trust, or closed by the service meanwhile.
    agent: false,
    signal: time.signal,
    ...provisionedTrust(target),
  };
  try {
    const response = await new Promise<IncomingMessage>((resolve, reject) => {
      const request = send(target, options, resolve);
      const fail = (cause: Error) =>
        reject(hasWrongCertificate(request.socket) ? new Error(ANOTHER_SERVICE, { cause }) : cause);
      // Only then: whoever waits for the sync to end, such as a change of mode, must not wait for a dead address.
      request.on('socket', (socket) => socket.once('connect', () => time.allowFor(content.length)));
      request.on('error', fail).end(content);
    });
    const status = response.statusCode ?? 0;
    return { status, ok: status >= 200 && status < 300, text: await readText(response, time) };
  } catch (failure) {
    if (time.signal.aborted) {
      throw new Error('The cloud service did not answer in time.', { cause: failure });
    }
    throw isBrokenConnection(failure) ? new Error(UNREACHABLE, { cause: failure }) : failure;
  } finally {
    time.stop();
  }
}

function hasWrongCertificate(socket: Socket | null): boolean {
  return socket instanceof TLSSocket && Boolean(socket.authorizationError);
}

function isBrokenConnection(failure: unknown): boolean {
  return isRecord(failure) && BROKEN_CONNECTION.test(trimmedText(failure['code']));
}

/** The answer's JSON, where a body that is not JSON counts as an empty object. */
export function lenientBody(answer: CloudAnswer): unknown {
  return parseJson(answer.text) ?? {};
}

/** The service's own sentence about a refused request, or an empty text. */
export function refusalMessage(body: unknown): string {
  return isRecord(body) && isRecord(body['error']) ? trimmedText(body['error']['message']) : '';
}

/** The provisioned certificate is the only one accepted from the shop's service, and is accepted from no one else. */
function provisionedTrust(target: URL): RequestOptions {
  const store = InstallationIdentityStore.getInstance();
  const certificate = store.getCloudServiceCertificate();
  if (!certificate || URL.parse(store.getCloudServiceBaseUrl())?.origin !== target.origin) {
    return {};
  }
  const expected = new X509Certificate(certificate).raw;
  return {
    ca: certificate,
    checkServerIdentity: (_host, presented) =>
      presented.raw.equals(expected) ? undefined : new Error('The cloud service presented an unknown certificate.'),
  };
}

async function readText(response: AsyncIterable<Buffer>, time: ExchangeTime): Promise<string> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of response) {
    size += chunk.length;
    time.allowFor(chunk.length);
    if (size > MAX_ANSWER_BYTES) {
      throw new Error('The answer of the cloud service is too large.');
    }
    chunks.push(chunk);
  }
  return Buffer.concat(chunks).toString('utf8');
}
