import { randomBytes } from 'node:crypto';
import { Launcher } from './launcher.ts';

// Fixed, because the screens' local storage belongs to their address.
const DEFAULT_PORTS = { LIVE: 47830, DEVELOPMENT: 47829 };

const environment = process.argv.includes('--development') ? 'DEVELOPMENT' : 'LIVE';
const port = Number(process.env['ORMIDA_PORT'] || DEFAULT_PORTS[environment]);
if (!Number.isInteger(port) || port < 0 || port > 65535) {
  console.error('ORMIDA_PORT must be a port number.');
  process.exit(1);
}

const launcher = new Launcher({ environment, port, token: randomBytes(24).toString('base64url') });
process.on('SIGINT', () => launcher.quit());
process.on('SIGTERM', () => launcher.quit());
// Windows has no signal that asks a program to end, so a program that started this one may send a message instead.
process.on('message', () => launcher.quit());
// That program has ended without a message, as an interrupted test run does.
process.on('disconnect', () => launcher.quit());
process.channel?.unref();
process.exitCode = await launcher.run();
