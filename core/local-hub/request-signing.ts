import { createHmac, timingSafeEqual } from 'node:crypto';
import { TakenNonces } from './taken-nonces.ts';

const CLOCK_WINDOW_MS = 120_000;

const HEADERS = {
  shopId: 'x-ormida-shop-id',
  deviceId: 'x-ormida-device-id',
  terminalRole: 'x-ormida-terminal-role',
  timestamp: 'x-ormida-timestamp',
  nonce: 'x-ormida-nonce',
  signature: 'x-ormida-signature',
  headSignature: 'x-ormida-head-signature',
};

export interface HubCaller {
  shopId: string;
  deviceId: string;
  terminalRole: string;
}

interface RequestIdentity extends HubCaller {
  timestamp: number;
  nonce: string;
}

interface RequestHead {
  method: string;
  path: string;
}

export interface HubRequest extends RequestHead {
  /** The exact text that is sent; empty without a body. */
  body: string;
}

/** A request whose headers have passed, and whose body is yet to be read. */
interface Admission {
  /** The headers alone have shown the connection key. Those of an older build cannot. */
  isProven: boolean;
  nonce: string;
  verify(body: string): HubCaller;
}

function headLines(identity: RequestIdentity, { method, path }: RequestHead): (string | number)[] {
  const { shopId, deviceId, terminalRole, timestamp, nonce } = identity;
  return [shopId, deviceId, terminalRole, timestamp, nonce, method.toUpperCase(), path];
}

function sign(lines: (string | number)[], connectionKey: string): string {
  return createHmac('sha256', connectionKey).update(lines.join('\n')).digest('hex');
}

function signHubRequest(identity: RequestIdentity, request: HubRequest, connectionKey: string): string {
  return sign([...headLines(identity, request), request.body], connectionKey);
}

/** Has one line fewer than any whole request, so neither signature can stand in for the other. */
function signHead(identity: RequestIdentity, head: RequestHead, connectionKey: string): string {
  return sign(headLines(identity, head), connectionKey);
}

export function hubAuthHeaders(
  caller: HubCaller,
  request: HubRequest,
  connectionKey: string,
  nonce: string,
): Record<string, string> {
  const identity = { ...caller, timestamp: Date.now(), nonce };
  return {
    [HEADERS.shopId]: identity.shopId,
    [HEADERS.deviceId]: identity.deviceId,
    [HEADERS.terminalRole]: identity.terminalRole,
    [HEADERS.timestamp]: String(identity.timestamp),
    [HEADERS.nonce]: identity.nonce,
    [HEADERS.signature]: signHubRequest(identity, request, connectionKey),
    [HEADERS.headSignature]: signHead(identity, request, connectionKey),
  };
}

/** Accepts a request of this shop once, inside the clock window, and only with the signature of the connection key. */
export class HubRequestAuthenticator {
  private readonly shopId: string;
  private readonly connectionKey: string;
  private readonly nonces = new TakenNonces();

  constructor(shopId: string, connectionKey: string) {
    this.shopId = shopId;
    this.connectionKey = connectionKey;
  }

  /** Refuses whatever can be refused before the body is read. A refusal's message is its code. */
  admit(head: RequestHead, headers: NodeJS.Dict<string[]>): Admission {
    const header = (name: string) => headers[name]?.[0] ?? '';
    const caller = {
      shopId: header(HEADERS.shopId),
      deviceId: header(HEADERS.deviceId),
      terminalRole: header(HEADERS.terminalRole),
    };
    const identity = { ...caller, timestamp: Number(header(HEADERS.timestamp)), nonce: header(HEADERS.nonce) };
    this.requireAcceptable(identity);

    const isProven = header(HEADERS.headSignature) !== '';
    if (isProven) {
      requireSignature(header(HEADERS.headSignature), signHead(identity, head, this.connectionKey));
      this.take(identity);
    }
    const verify = (body: string) => {
      requireSignature(header(HEADERS.signature), signHubRequest(identity, { ...head, body }, this.connectionKey));
      if (!isProven) {
        // A copy of the request may have overtaken it while its body was on the way.
        this.requireAcceptable(identity);
        this.take(identity);
      }
      return caller;
    };
    return { isProven, nonce: identity.nonce, verify };
  }

  private requireAcceptable({ shopId, deviceId, terminalRole, timestamp, nonce }: RequestIdentity): void {
    if (!shopId || !deviceId || !terminalRole || !nonce || !Number.isFinite(timestamp)) {
      throw new Error('UNAUTHENTICATED');
    }
    if (shopId !== this.shopId) {
      throw new Error('SHOP_MISMATCH');
    }
    if (Math.abs(Date.now() - timestamp) > CLOCK_WINDOW_MS) {
      throw new Error('AUTH_EXPIRED');
    }
    if (this.nonces.has(nonce)) {
      throw new Error('REPLAY_DETECTED');
    }
  }

  private take({ nonce, timestamp }: RequestIdentity): void {
    this.nonces.add(nonce, timestamp + CLOCK_WINDOW_MS);
  }
}

function requireSignature(received: string, expected: string): void {
  if (!isSameSignature(received, expected)) {
    throw new Error('INVALID_SIGNATURE');
  }
}

export function isSameSignature(received: string, expected: string): boolean {
  const receivedBytes = Buffer.from(received);
  const expectedBytes = Buffer.from(expected);
  return receivedBytes.length === expectedBytes.length && timingSafeEqual(receivedBytes, expectedBytes);
}
