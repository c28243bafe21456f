import { createHash, randomUUID, timingSafeEqual } from 'node:crypto';
import fs from 'node:fs/promises';
import http from 'node:http';
import type { Server } from 'node:net';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import { UnverifiedConnections } from '#common/network/unverified-connections';
import { getPlatform, shippedFile } from '#core/platform/platform';
import { readScreenFiles, type ScreenFile } from '../screen-files.ts';
import { ConnectedPage } from './connected-page.ts';
import { fetchDevelopmentFile, forwardLiveReload } from './development-proxy.ts';
import { halvesOf, LOOPBACK, PAGE_SCRIPT_PATH, SOCKET_PATH } from './page-protocol.ts';

function isSameSecret(first: string, second: string): boolean {
  const digest = (text: string) => createHash('sha256').update(text).digest();
  return timingSafeEqual(digest(first), digest(second));
}

function isDevelopment(): boolean {
  return getPlatform().environment === 'DEVELOPMENT';
}

async function readPageScript(): Promise<ScreenFile> {
  const headers = { 'content-type': 'text/javascript; charset=utf-8', 'cache-control': 'no-cache' };
  return { headers, body: await fs.readFile(shippedFile('dist/browser-host/page.js')) };
}

/**
 * Serves the screens and carries the bridge, to this computer alone. Any web page and any other account here can
 * reach the port, so a socket needs the right Host, the right Origin and the token of this start.
 */
export class PageServer {
  readonly pages = new Set<ConnectedPage>();
  private readonly runId = randomUUID();
  private readonly sockets = new WebSocketServer({ noServer: true });
  private readonly token: string;
  private readonly onFocus: () => void;
  private readonly server = http.createServer((request, response) => void this.serve(request, response));
  /** Those that have sent no whole request yet. */
  private readonly unverified = new UnverifiedConnections();
  private host = '';
  private files: Promise<Map<string, ScreenFile>> | undefined;

  constructor(token: string, onFocus: () => void) {
    this.token = token;
    this.onFocus = onFocus;
    this.server.on('upgrade', (request, socket, head) => this.upgrade(request, socket, head));
  }

  /** Answers the port of the listening server, whose connections it takes. */
  serveAt(door: Server): number {
    const address = door.address();
    const port = typeof address === 'object' && address ? address.port : 0;
    this.host = `${LOOPBACK}:${port}`;
    this.files = isDevelopment() ? undefined : this.readFiles();
    // It never listens itself, and would otherwise not watch over its time limits.
    this.server.emit('listening');
    setInterval(() => this.unverified.tick(), 1000).unref();
    door.on('connection', (socket) => {
      this.unverified.admit(socket);
      this.server.emit('connection', socket);
    });
    return port;
  }

  private urlOf(request: http.IncomingMessage): URL | null {
    return request.headers.host === this.host ? URL.parse(`http://${this.host}${request.url}`) : null;
  }

  private async serve(request: http.IncomingMessage, response: http.ServerResponse): Promise<void> {
    this.unverified.trust(request.socket);
    const url = this.urlOf(request);
    const file = url && request.method === 'GET' ? await this.fileAt(url.pathname, request).catch(() => null) : null;
    if (file) {
      response.writeHead(200, file.headers).end(file.body);
    } else {
      response.writeHead(url ? 404 : 403).end();
    }
  }

  private async fileAt(urlPath: string, request: http.IncomingMessage): Promise<ScreenFile | null | undefined> {
    if (this.files) {
      return (await this.files).get(urlPath);
    }
    if (urlPath === PAGE_SCRIPT_PATH) {
      return readPageScript();
    }
    const file = await fetchDevelopmentFile(request);
    return file && urlPath === '/' ? this.withPageScript(file) : file;
  }

  /** Read once: a stranger can ask for a file any number of times without taking the answers, which wait in memory. */
  private async readFiles(): Promise<Map<string, ScreenFile>> {
    const files = await readScreenFiles();
    const startPage = files.get('/index.html');
    if (startPage) {
      files.set('/', this.withPageScript(startPage));
    }
    return files.set(PAGE_SCRIPT_PATH, await readPageScript());
  }

  private withPageScript(page: ScreenFile): ScreenFile {
    const { environment } = getPlatform();
    const script = `<script src="${PAGE_SCRIPT_PATH}" data-run="${this.runId}" data-environment="${environment}"></script>`;
    return { ...page, body: Buffer.from(String(page.body).replace('</head>', `${script}</head>`)) };
  }

  private upgrade(request: http.IncomingMessage, socket: Duplex, head: Buffer): void {
    socket.on('error', () => socket.destroy());
    const { pass, countersign } = halvesOf(this.token);
    const url = request.headers.origin === `http://${this.host}` ? this.urlOf(request) : null;
    if (url && url.pathname !== SOCKET_PATH && isDevelopment()) {
      this.unverified.trust(request.socket);
      return forwardLiveReload(request, socket);
    }
    if (url?.pathname !== SOCKET_PATH || !isSameSecret(url.searchParams.get('token') ?? '', pass)) {
      return void socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n');
    }
    this.unverified.trust(request.socket);
    this.sockets.handleUpgrade(request, socket, head, (accepted) => {
      const page = new ConnectedPage(accepted, this.onFocus);
      this.pages.add(page);
      accepted.on('close', () => this.pages.delete(page));
      page.post({ type: 'hello', runId: this.runId, countersign });
    });
  }
}
