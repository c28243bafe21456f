import { sum } from '../plain-values.ts';

const MOST_CONNECTIONS = 128;
const MOST_BYTES = 8 * 1024 * 1024;
/** What a request or a piece of one costs beyond its bytes, which counts when they come tiny and many. */
const OVERHEAD_BYTES = 4096;
const SECONDS_ALLOWED = 10;

/** An encrypted connection and the one that carries it have the same two values. */
interface Peer {
  remoteAddress?: string;
  remotePort?: number;
}

interface Connection extends Peer {
  destroy(): unknown;
  once(event: 'close', listener: () => void): unknown;
}

interface Stranger {
  connection: Connection;
  address: string | undefined;
  bytes: number;
  seconds: number;
}

const nameOf = ({ remoteAddress, remotePort }: Peer) => `${remoteAddress} ${remotePort}`;

/**
 * Bounds what callers can cost a listener before they have shown a key. A newcomer is never turned away, for it may be
 * a counter: room is made by dropping the oldest connection of the address that has the most.
 */
export class UnverifiedConnections {
  private readonly strangers = new Map<string, Stranger>();

  admit(connection: Connection): void {
    const name = nameOf(connection);
    this.strangers.set(name, { connection, address: connection.remoteAddress, bytes: 0, seconds: 0 });
    connection.once('close', () => {
      if (this.strangers.get(name)?.connection === connection) {
        this.strangers.delete(name);
      }
    });
    if (this.strangers.size > MOST_CONNECTIONS) {
      this.dropOneOf([...this.strangers]);
    }
  }

  /** Counts a request, or a piece of its body that has to be kept until the caller can be verified. */
  charge(peer: Peer, bytes = 0): void {
    const stranger = this.strangers.get(nameOf(peer));
    if (!stranger) {
      return;
    }
    stranger.bytes += bytes + OVERHEAD_BYTES;
    while (sum([...this.strangers.values()], ({ bytes }) => bytes) > MOST_BYTES) {
      this.dropOneOf([...this.strangers].filter(([, each]) => each.bytes > 0));
    }
  }

  trust(peer: Peer): void {
    this.strangers.delete(nameOf(peer));
  }

  /** To be called every second. Calls are counted, so that the time a busy listener could not read is not. */
  tick(): void {
    for (const [name, stranger] of this.strangers) {
      stranger.seconds += 1;
      if (stranger.seconds > SECONDS_ALLOWED) {
        this.drop(name);
      }
    }
  }

  private dropOneOf(candidates: [string, Stranger][]): void {
    const byAddress = Map.groupBy(candidates, ([, { address }]) => address);
    const [busiest = []] = [...byAddress.values()].sort((first, second) => second.length - first.length);
    this.drop(busiest[0]?.[0] ?? '');
  }

  private drop(name: string): void {
    this.strangers.get(name)?.connection.destroy();
    this.strangers.delete(name);
  }
}
