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

function npm(...args) {
  const { status } = spawnSync(process.execPath, [process.env.npm_execpath, ...args], { cwd: root, stdio: 'inherit' });
  if (status !== 0) {
    console.error('The packages could not be installed.');
    process.exit(1);
  }
}

function installWhenStale() {
  const lock = fs.readFileSync(path.join(root, 'package-lock.json'));
  const wanted = createHash('sha256').update(lock).digest('hex');
  if (fs.existsSync(installStamp) && fs.readFileSync(installStamp, 'utf8') === wanted) {
    return;
  }
  console.log('Installing packages…');
  // The native packages ship their binaries. Only the pinned Node has an install step that matters.
  npm(fs.existsSync(pinnedNode) ? 'install' : 'ci', '--no-save', '--include=dev', '--ignore-scripts');
  if (!fs.existsSync(pinnedNode)) {
    npm('rebuild', 'node');
  }
  fs.writeFileSync(installStamp, wanted);
}

installWhenStale();

const task = spawn(pinnedNode, process.argv.slice(2), { cwd: root, stdio: 'inherit' });
task.on('exit', (code) => process.exit(code ?? 1));
process.on('SIGTERM', () => task.kill('SIGTERM'));
// Windows has no signal to pass on, only a kill; there Ctrl+C reaches the task by itself.
process.on('SIGINT', () => process.platform === 'win32' || task.kill('SIGINT'));
