/*
 * Opens one listening server for the service and hands back its URL and a way to close it. One
 * UnverifiedConnections object follows the server's sockets: it is told of new connections, of
 * requests and of a successful authentication by answerRequest, and gets a tick every second until
 * the server has closed.
 */
import { once } from 'node:events';
import { createServer as createHttpServer, type RequestListener } from 'node:http';
import { createServer as createHttpsServer } from 'node:https';
import { isIPv6 } from 'node:net';
import { UnverifiedConnections } from '#common/network/unverified-connections';
import { isLoopback } from '../service-address.ts';
import { readShop } from '../shop.ts';
import { answerRequest, type ServiceContext } from './answer-request.ts';

/** A whole request has Node's five minutes: an enrolled computer may send a logo over a slow line. */
const TIME_LIMITS = { headersTimeout: 15_000, connectionsCheckingInterval: 5000 };

export interface Listener {
  url: string;
  close(): Promise<void>;
}

/** Serves the shop on one address: plain HTTP on loopback, HTTPS everywhere else. */
export async function listen(context: ServiceContext, host: string, port: number): Promise<Listener> {
  const unverified = new UnverifiedConnections();
  const onRequest: RequestListener = (request, response) => {
    unverified.charge(request.socket);
    void answerRequest(context, request, response, () => unverified.trust(request.socket));
  };
  const shop = readShop(context.database);
  const scheme = isLoopback(host) ? 'http' : 'https';
  const server =
    scheme === 'http'
      ? createHttpServer(TIME_LIMITS, onRequest)
      : createHttpsServer({ ...TIME_LIMITS, cert: shop.certificate, key: shop.privateKey }, onRequest);
  server.on('connection', (socket) => unverified.admit(socket));

  // A port that cannot be bound makes this await reject, so the caller gets that failure;
  // reportFailure is attached afterwards and hears only of later errors.
  await once(server.listen(port, host), 'listening');
  const clock = setInterval(() => unverified.tick(), 1000);
  server.on('error', context.reportFailure);

  const address = server.address();
  // Port 0 lets the system choose, so the URL has to carry the port actually bound.
  const boundPort = typeof address === 'object' && address ? address.port : port;
  return {
    url: `${scheme}://${isIPv6(host) ? `[${host}]` : host}:${boundPort}`,
    async close() {
      const closed = once(server.close(), 'close');
      // Connections that are still open would otherwise hold back the close event.
      server.closeAllConnections();
      await closed;
      clearInterval(clock);
    },
  };
}
