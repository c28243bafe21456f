import { buildElectronHost, buildScreens } from './builds.ts';
import { startTool } from './tools.ts';

// npm installs only this system's binaries, and without them the application could neither keep a secret nor print.
if (process.platform !== 'win32') {
  console.error('The Windows installer must be built on Windows.');
  process.exit(1);
}

await Promise.all([buildElectronHost(), buildScreens()]);
startTool('electron-builder', ['--win', '--publish', 'never']).on('exit', (code) => process.exit(code ?? 1));
