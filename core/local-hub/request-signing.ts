import { createHmac, randomUUID, timingSafeEqual } from 'node:crypto';

const CLOCK_WINDOW_MS = 120_000;

const HEADERS = {
  shopId: 'x-ormida-shop-id',
  deviceId: 'x-ormida-device-id',
  terminalRole: 'x-ormida-terminal-role',
  timestamp: 'x-ormida-timestamp',
  nonce: 'x-ormida-nonce',
  signature: 'x-ormida-signature',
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

export interface HubRequest {
  method: string;
  path: string;
  /** The exact text that is sent; empty without a body. */
  body: string;
}

function signHubRequest(identity: RequestIdentity, { method, path, body }: HubRequest, connectionKey: string): string {
  const { shopId, deviceId, terminalRole, timestamp, nonce } = identity;
  const lines = [shopId, deviceId, terminalRole, timestamp, nonce, method.toUpperCase(), path, body];
  return createHmac('sha256', connectionKey).update(lines.join('\n')).digest('hex');
}

export function hubAuthHeaders(caller: HubCaller, request: HubRequest, connectionKey: string): Record<string, string> {
  const identity = { ...caller, timestamp: Date.now(), nonce: randomUUID() };
  return {
    [HEADERS.shopId]: identity.shopId,
    [HEADERS.deviceId]: identity.deviceId,
    [HEADERS.terminalRole]: identity.terminalRole,
    [HEADERS.timestamp]: String(identity.timestamp),
    [HEADERS.nonce]: identity.nonce,
    [HEADERS.signature]: signHubRequest(identity, request, connectionKey),
  };
}

/** Accepts a request of this shop once, inside the clock window, and only with the signature of the connection key. */
export class HubRequestAuthenticator {
  private readonly shopId: string;
  private readonly connectionKey: string;
  /** For each accepted nonce, in the order of acceptance, the last moment at which its request would pass. */
  private readonly nonces = new Map<string, number>();

  constructor(shopId: string, connectionKey: string) {
    this.shopId = shopId;
    this.connectionKey = connectionKey;
  }

  /** A refusal's message is its code. */
  verify(request: HubRequest, headers: NodeJS.Dict<string[]>): HubCaller {
    const header = (name: string) => headers[name]?.[0] ?? '';
    const shopId = header(HEADERS.shopId);
    const deviceId = header(HEADERS.deviceId);
    const terminalRole = header(HEADERS.terminalRole);
    const timestamp = Number(header(HEADERS.timestamp));
    const nonce = header(HEADERS.nonce);
    const now = Date.now();

    if (!shopId || !deviceId || !terminalRole || !nonce || !Number.isFinite(timestamp)) {
      throw new Error('UNAUTHENTICATED');
    }
    if (shopId !== this.shopId) {
      throw new Error('SHOP_MISMATCH');
    }
    if (Math.abs(now - timestamp) > CLOCK_WINDOW_MS) {
      throw new Error('AUTH_EXPIRED');
    }
    this.forgetExpiredNonces(now);
    if ((this.nonces.get(nonce) ?? -Infinity) >= now) {
      throw new Error('REPLAY_DETECTED');
    }
    const caller = { shopId, deviceId, terminalRole };
    const expected = signHubRequest({ ...caller, timestamp, nonce }, request, this.connectionKey);
    if (!sameInConstantTime(header(HEADERS.signature), expected)) {
      throw new Error('INVALID_SIGNATURE');
    }
    this.nonces.set(nonce, timestamp + CLOCK_WINDOW_MS);
    return caller;
  }

  /** Stops at the first nonce that still counts. An expired one behind it waits at most two clock windows. */
  private forgetExpiredNonces(now: number): void {
    for (const [nonce, validUntil] of this.nonces) {
      if (validUntil >= now) {
        return;
      }
      this.nonces.delete(nonce);
    }
  }
}

function sameInConstantTime(first: string, second: string): boolean {
  const firstBytes = Buffer.from(first);
  const secondBytes = Buffer.from(second);
  return firstBytes.length === secondBytes.length && timingSafeEqual(firstBytes, secondBytes);
}
