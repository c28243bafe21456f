import './build.ts';
import { buildElectronHost } from './builds.ts';
import { installChromiumWhenMissing } from './install-chromium.ts';
import { startTool } from './tools.ts';

await Promise.all([installChromiumWhenMissing(), buildElectronHost()]);
startTool('playwright', ['test', ...process.argv.slice(2)]).on('exit', (code) => process.exit(code ?? 1));
