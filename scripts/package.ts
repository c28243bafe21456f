import path from 'node:path';
import { build } from 'electron-builder';
import { messageOf } from '#common/failure-text';
import { buildElectronHost, buildScreens } from './builds.ts';
import { ROOT } from './tools.ts';
import { supplyWindowsRuntime } from './windows-runtime.ts';

// npm installs only this system's binaries, and without them the application could neither keep a secret nor print.
if (process.platform !== 'win32' || process.arch !== 'x64') {
  console.error('The Windows installer must be built on Windows (x64).');
  process.exit(1);
}

const systemFolder = path.join(process.env['SystemRoot'] ?? 'C:\\Windows', 'System32');

try {
  await Promise.all([buildElectronHost(), buildScreens()]);
  await build({
    projectDir: ROOT,
    win: [],
    publish: 'never',
    config: { afterPack: ({ appOutDir }) => supplyWindowsRuntime(appOutDir, systemFolder) },
  });
} catch (failure) {
  console.error(`The installer was not built. ${messageOf(failure)}`);
  process.exit(1);
}
