import { startDesktopCore } from '#core/main/desktop-core';
import { BrowserHost } from './browser-host.ts';
import type { LauncherMessage } from './launcher-protocol.ts';

let host: BrowserHost | undefined;

function quit(): void {
  void (host?.quit() ?? process.exit());
}

process.on('message', (message: LauncherMessage) => {
  if (message.type === 'start') {
    host = new BrowserHost(message.settings);
    void startDesktopCore(host.platform, host);
  } else if (message.type === 'window-closed') {
    host?.windowClosed();
  } else {
    quit();
  }
});

for (const event of ['disconnect', 'SIGINT', 'SIGTERM']) {
  process.on(event, quit);
}
