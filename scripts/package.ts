import { buildElectronHost, buildScreens } from './builds.ts';
import { startTool } from './tools.ts';

await Promise.all([buildElectronHost(), buildScreens()]);
startTool('electron-builder', ['--win', '--publish', 'never']).on('exit', (code) => process.exit(code ?? 1));
