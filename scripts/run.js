// The entry of every npm script. It needs only Node 20: it installs what is missing, then runs the named file on the
// project's pinned Node.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));
const installStamp = path.join(root, 'node_modules', '.ormida-installed');
const pinnedNode = path.join(root, 'node_modules', 'node', 'bin', process.platform === 'win32' ? 'node.exe' : 'node');

function fail(sentence) {
  console.error(sentence);
  process.exit(1);
}

function npm(...args) {
  const npmEntry = process.env.npm_execpath ?? fail('Start this through npm, for example with "npm start".');
  const { status } = spawnSync(process.execPath, [npmEntry, ...args], { cwd: root, stdio: 'inherit' });
  if (status !== 0) {
    fail('The packages could not be installed. Check the connection to the internet and try again.');
  }
}

function installWhenStale() {
  const lock = fs.readFileSync(path.join(root, 'package-lock.json'));
  const wanted = createHash('sha256').update(lock).digest('hex');
  const hadNode = fs.existsSync(pinnedNode);
  if (hadNode && fs.existsSync(installStamp) && fs.readFileSync(installStamp, 'utf8') === wanted) {
    return;
  }
  console.log('Installing packages…');
  fs.rmSync(installStamp, { force: true });
  // The native packages ship their binaries, and Electron fetches its own when it is first run. Only the pinned Node
  // has an install step that matters; npm 12 runs it because "allowScripts" in package.json names it.
  npm(hadNode ? 'install' : 'ci', '--no-save', '--include=dev', '--ignore-scripts');
  if (!fs.existsSync(pinnedNode)) {
    npm('rebuild', 'node', '--ignore-scripts=false');
  }
  if (spawnSync(pinnedNode, ['--version']).status !== 0) {
    fail("The project's own Node was not installed, or does not run here. Delete node_modules and try again.");
  }
  fs.writeFileSync(installStamp, wanted);
}

installWhenStale();

// The cache also holds the TypeScript sources without their types. Without it every thread loads WebAssembly to take them
// off, and can then bring down the whole process as it ends.
const env = { NODE_COMPILE_CACHE: path.join(root, '.cache', 'node'), ...process.env };
const task = spawn(pinnedNode, process.argv.slice(2), { cwd: root, env, stdio: 'inherit' });
task.on('error', () => fail("The project's own Node could not be started. Delete node_modules and try again."));
task.on('exit', (code) => process.exit(code ?? 1));
process.on('SIGTERM', () => task.kill('SIGTERM'));
// Windows has no signal to pass on, only a kill; there Ctrl+C reaches the task by itself.
process.on('SIGINT', () => process.platform === 'win32' || task.kill('SIGINT'));
