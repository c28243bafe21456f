/*
 * Checks which libraries `supplyWindowsRuntime` copies beside a packed Windows module and which
 * make it throw. Each test builds a small application and a system folder of its own, then changes
 * the system folder between or before calls of `supply`.
 */
import fs from 'node:fs';
import path from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { supplyWindowsRuntime } from '../scripts/windows-runtime.ts';
import { temporaryFolder } from './support/temporary-folder.ts';

/** A real Windows binary that every system's install has. It imports KERNEL32.dll alone. */
const BINARY = fs.readFileSync('node_modules/better-sqlite3/prebuilds/win32-x64.node', 'latin1');

/** The library's name must be as long as the one that it replaces. */
function packedApplicationNeeding(library: string) {
  const folder = temporaryFolder();
  onTestFinished(() => fs.rmSync(folder, { recursive: true }));
  const [modules, system] = [path.join(folder, 'app/modules'), path.join(folder, 'system')];
  fs.mkdirSync(modules, { recursive: true });
  fs.mkdirSync(system);
  // Latin-1 turns each byte into one character and back, so the rest of the binary survives.
  // 'KERNEL32.dll' and 'MSVCP140.dll' both have 12 characters, so no offset in the file moves.
  fs.writeFileSync(path.join(modules, 'windows.node'), BINARY.replaceAll('KERNEL32.dll', library), 'latin1');
  fs.copyFileSync('node_modules/better-sqlite3/prebuilds/linux-x64.node', path.join(modules, 'linux.node'));
  return { modules, system, supply: () => supplyWindowsRuntime(path.join(folder, 'app'), system) };
}

test('the C++ runtime is put beside the module that needs it, or there is no installer', () => {
  const { modules, system, supply } = packedApplicationNeeding('MSVCP140.dll');
  expect(supply).toThrow(/windows.node needs msvcp140.dll.*Install/);

  // The unchanged binary can serve as the runtime because it needs nothing beyond KERNEL32.dll.
  // The same `supply` that threw above now succeeds.
  fs.writeFileSync(path.join(system, 'msvcp140.dll'), BINARY, 'latin1');
  supply();
  expect(fs.readdirSync(modules).sort()).toEqual(['linux.node', 'msvcp140.dll', 'windows.node']);
});

test('a library that only the building computer is known to have stops the build', () => {
  const { system, supply } = packedApplicationNeeding('libssl-3.dll');
  // The library is present here, so the error shows that being found in the system folder is not
  // enough.
  fs.writeFileSync(path.join(system, 'libssl-3.dll'), BINARY, 'latin1');
  expect(supply).toThrow('windows.node needs libssl-3.dll');
});
