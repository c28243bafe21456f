import { createHash } from 'node:crypto';
import dgram from 'node:dgram';
import { messageOf } from '#common/failure-text';
import { isHubPort, type MultiSystemConfiguration } from '#common/network/configuration';
import { isRecord, parseJson } from '#common/plain-values';
import { log } from '#core/logging/log';

const DISCOVERY_PORT = 47832;
const SEARCH_TIMEOUT_MS = 2500;
/** Those of a search and its answer have about 200. Anyone can send large ones, and reading them would hold up the till. */
const LONGEST_PACKET_BYTES = 1024;

type HubAddress = Pick<MultiSystemConfiguration, 'hubHost' | 'hubPort'>;

export class HubNotDiscovered extends Error {
  constructor() {
    super('Main / Host was not discovered. Check the connection key, the private network and Windows Firewall.');
  }
}

/** A computer with several network adapters can name the broadcast address of the shop's own network. */
function broadcastAddress(): string {
  return process.env['ORMIDA_DISCOVERY_ADDRESS'] || '255.255.255.255';
}

function fingerprint(connectionKey: string): string {
  return createHash('sha256').update(connectionKey).digest('hex');
}

function openSocket(): dgram.Socket {
  return dgram.createSocket({ type: 'udp4', reuseAddr: true });
}

function readPacket(packet: Buffer): Record<string, unknown> {
  const content = packet.length <= LONGEST_PACKET_BYTES ? parseJson(packet.toString()) : undefined;
  return isRecord(content) ? content : {};
}

/** Tells the hub's port to a computer that knows the shop and its connection key, and nothing to anyone else. */
export class LocalHubDiscoveryResponder {
  private socket: dgram.Socket | undefined;

  start(shopId: string, connectionKey: string, hubPort: number): void {
    if (this.socket) {
      return;
    }
    const keyHash = fingerprint(connectionKey);
    const answer = JSON.stringify({ type: 'ORMIDA_HOST', shopId, hubPort });
    const socket = openSocket();
    socket.on('error', (failure) => log.warn('[HubDiscovery] Responder error', messageOf(failure)));
    socket.on('message', (packet, sender) => {
      const search = readPacket(packet);
      const isOurs =
        search['type'] === 'ORMIDA_DISCOVER' && search['shopId'] === shopId && search['keyHash'] === keyHash;
      // A packet may name port 0 as its source, and sending there raises.
      if (isOurs && sender.port > 0) {
        socket.send(answer, sender.port, sender.address);
      }
    });
    socket.bind(DISCOVERY_PORT, '0.0.0.0', () => socket.setBroadcast(true));
    this.socket = socket;
  }

  stop(): void {
    this.socket?.close();
    this.socket = undefined;
  }
}

/**
 * Searches until `prove` accepts the address of a computer that answered, and answers what it made of that. Anyone can
 * answer, and faster than the Main / Host.
 */
export async function discoverLocalHub<Proof>(
  shopId: string,
  connectionKey: string,
  prove: (address: HubAddress) => Promise<Proof>,
  timeoutMs = SEARCH_TIMEOUT_MS,
): Promise<Proof> {
  const { promise: found, resolve, reject } = Promise.withResolvers<Proof>();
  const failures = new Map<string, Promise<unknown>>();
  const timer = setTimeout(() => {
    void Promise.all(failures.values()).then(([failure]) => reject(failure ?? new HubNotDiscovered()));
  }, timeoutMs);
  const socket = openSocket();
  socket.on('error', reject);
  socket.on('message', (packet, sender) => {
    const { type, shopId: answeringShop, hubPort } = readPacket(packet);
    const port = typeof hubPort === 'number' || typeof hubPort === 'string' ? Number(hubPort) : Number.NaN;
    const address = `${sender.address}:${port}`;
    if (type === 'ORMIDA_HOST' && answeringShop === shopId && isHubPort(port) && !failures.has(address)) {
      const proof = prove({ hubHost: sender.address, hubPort: port });
      failures.set(
        address,
        proof.then(resolve, (failure: unknown) => failure),
      );
    }
  });
  socket.bind(0, '0.0.0.0', () => {
    const search = JSON.stringify({ type: 'ORMIDA_DISCOVER', shopId, keyHash: fingerprint(connectionKey) });
    socket.setBroadcast(true);
    socket.send(search, DISCOVERY_PORT, broadcastAddress(), (failure) => failure && reject(failure));
  });
  try {
    return await found;
  } finally {
    clearTimeout(timer);
    socket.close();
  }
}
