import './build.ts';
import { installChromiumWhenMissing } from './install-chromium.ts';
import { startTool } from './tools.ts';

await installChromiumWhenMissing();
startTool('playwright', ['test', ...process.argv.slice(2)]).on('exit', (code) => process.exit(code ?? 1));
