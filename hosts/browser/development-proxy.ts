import type { IncomingMessage } from 'node:http';
import net from 'node:net';
import type { Duplex } from 'node:stream';
import type { ScreenFile } from '../screen-files.ts';
import { developmentAddress } from '../settings.ts';

/** A development build takes the screens from the development server, under the host's own address. */
export async function fetchDevelopmentFile(request: IncomingMessage): Promise<ScreenFile | null> {
  const headers = { accept: request.headers.accept ?? '*/*' };
  const answer = await fetch(new URL(developmentAddress()).origin + request.url, { headers }).catch(() => null);
  if (!answer?.ok) {
    return null;
  }
  return {
    headers: { 'content-type': answer.headers.get('content-type') ?? 'text/plain', 'cache-control': 'no-store' },
    body: Buffer.from(await answer.arrayBuffer()),
  };
}

export function forwardLiveReload(request: IncomingMessage, socket: Duplex): void {
  const { hostname, port } = new URL(developmentAddress());
  const server = net.connect(Number(port), hostname).on('error', () => socket.destroy());
  const headerLines = Object.entries(request.headers).map(([name, value]) => `${name}: ${value}`);
  server.write([`GET ${request.url} HTTP/1.1`, ...headerLines, '', ''].join('\r\n'));
  socket.pipe(server).pipe(socket);
}
