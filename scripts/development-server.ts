import { setTimeout } from 'node:timers/promises';
import { developmentAddress } from '#hosts/settings';
import { startTool } from './tools.ts';

/** Serves the screens with live reload until this process ends. */
export async function startDevelopmentServer(): Promise<void> {
  const { port } = new URL(developmentAddress());
  const server = startTool('ng', ['serve', '--port', port], ['ignore', 'inherit', 'inherit']);
  server.unref();
  process.on('exit', () => server.kill());
  while (!(await fetch(developmentAddress()).catch(() => null))?.ok) {
    if (server.exitCode !== null) {
      throw new Error('The development server did not start.');
    }
    await setTimeout(250);
  }
}
