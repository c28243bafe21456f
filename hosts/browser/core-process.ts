import type { Server } from 'node:net';
import { startDesktopCore } from '#core/main/desktop-core';
import { BrowserHost } from './browser-host.ts';
import { type LauncherMessage, RELAUNCH_EXIT_CODE } from './launcher-protocol.ts';

let host: BrowserHost | undefined;

function quit(): void {
  void (host?.quit() ?? process.exit());
}

process.on('message', (message: LauncherMessage, server?: Server) => {
  switch (message.type) {
    case 'start':
      host = new BrowserHost(message.settings);
      return void startDesktopCore(host.platform, host);
    case 'door':
      return host?.doorGiven(server, message.problem);
    case 'door-kept':
      return process.exit(RELAUNCH_EXIT_CODE);
    case 'window-closed':
      return host?.windowClosed();
    case 'quit':
      return quit();
  }
});

for (const event of ['disconnect', 'SIGINT', 'SIGTERM']) {
  process.on(event, quit);
}
