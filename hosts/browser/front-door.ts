import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import net from 'node:net';
import { LOOPBACK } from './page-protocol.ts';

/** Windows answers with the second for a port that it keeps back, as for virtual machines. */
const NOT_FREE = ['EADDRINUSE', 'EACCES'];

async function listen(port: number): Promise<net.Server> {
  const server = net.createServer();
  await once(server.listen(port, LOOPBACK), 'listening').catch((failure: NodeJS.ErrnoException) => {
    throw NOT_FREE.includes(failure.code ?? '')
      ? new Error(`Port ${port} is in use by another program or reserved; set ORMIDA_PORT to a free port.`)
      : failure;
  });
  return server;
}

/**
 * Keeps the port that the pages know while the core restarts. Free for that moment, it could be taken by another
 * account of this computer, to which the open page would then show its token.
 */
export class FrontDoor {
  private kept: net.Server | undefined;

  /** Gives the listening port to the core, opening it the first time. */
  async giveTo(core: ChildProcess, port: number): Promise<void> {
    const server = this.kept ?? (await listen(port));
    this.kept = undefined;
    core.send({ type: 'door' }, server, () => server.close());
  }

  /** Whoever comes now is turned away, and tries again. */
  keep(server: net.Server): void {
    this.kept = server.on('connection', (socket) => socket.destroy());
  }

  close(): void {
    this.kept?.close();
  }
}
