import { buildElectronHost } from './builds.ts';
import { startDevelopmentServer } from './development-server.ts';
import { startTool } from './tools.ts';

await Promise.all([buildElectronHost(), startDevelopmentServer()]);
startTool('electron', ['.']).on('exit', (code) => process.exit(code ?? 1));
