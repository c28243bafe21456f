import { buildPageScript } from './builds.ts';
import { startDevelopmentServer } from './development-server.ts';

await Promise.all([buildPageScript(), startDevelopmentServer()]);
await import('#hosts/browser/main');
