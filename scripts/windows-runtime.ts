import fs from 'node:fs';
import path from 'node:path';
import { importedLibraries } from './imported-libraries.ts';

/** Part of every Windows 10 and 11. Before adding a name, look for it on a clean one. */
const WINDOWS_OWN = /^(api-ms-win-.*|advapi32|bcryptprimitives|kernel32|ntdll|oleaut32|ucrtbase)\.dll$/;

/** The Visual C++ runtime, which its licence lets an application carry. */
const REDISTRIBUTABLE = /^(vcruntime140|msvcp140)(_\w+)?\.dll$/;

/**
 * Makes the native modules of a packed application run on a clean Windows, or fails. A library is put beside the module
 * that needs it, because Windows looks there and not beside the executable.
 */
export function supplyWindowsRuntime(applicationFolder: string, systemFolder: string): void {
  for (const nativeModule of fs.globSync('**/*.node', { cwd: applicationFolder })) {
    supplyLibrariesOf(path.join(applicationFolder, nativeModule), systemFolder);
  }
}

function supplyLibrariesOf(binaryPath: string, systemFolder: string): void {
  const libraries = importedLibraries(fs.readFileSync(binaryPath)) ?? [];
  for (const library of libraries.filter((name) => !WINDOWS_OWN.test(name))) {
    const destination = path.join(path.dirname(binaryPath), library);
    if (fs.existsSync(destination)) {
      continue;
    }
    const need = `${path.basename(binaryPath)} needs ${library}, which a clean Windows may lack.`;
    if (!REDISTRIBUTABLE.test(library)) {
      throw new Error(`${need} See scripts/windows-runtime.ts.`);
    }
    const source = path.join(systemFolder, library);
    if (!fs.existsSync(source) || !importedLibraries(fs.readFileSync(source))) {
      throw new Error(`${need} Install the "Microsoft Visual C++ Redistributable" (x64) on this computer.`);
    }
    fs.copyFileSync(source, destination);
    supplyLibrariesOf(destination, systemFolder);
  }
}
