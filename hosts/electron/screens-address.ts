import { app, protocol } from 'electron';
import { readScreenFile } from '../screen-files.ts';
import { developmentAddress } from '../settings.ts';

// A scheme of our own, unlike a file, has an origin and can send a content security policy.
const SCHEME = 'ormida';

export function screensAddress(): string {
  return app.isPackaged ? `${SCHEME}://screens/` : developmentAddress();
}

export function isScreensAddress(address: string): boolean {
  const url = URL.parse(address);
  const screens = new URL(screensAddress());
  return url?.protocol === screens.protocol && url.host === screens.host;
}

/** Must run before the application is ready. */
export function declareScreensScheme(): void {
  protocol.registerSchemesAsPrivileged([{ scheme: SCHEME, privileges: { standard: true, secure: true } }]);
}

export function serveScreens(): void {
  protocol.handle(SCHEME, async (request) => {
    const file = await readScreenFile(new URL(request.url).pathname);
    return file ? new Response(file.body, { headers: file.headers }) : new Response(null, { status: 404 });
  });
}
