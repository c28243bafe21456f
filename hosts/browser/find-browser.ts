import fs from 'node:fs';
import path from 'node:path';

const PROGRAM_NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge'];
const WINDOWS_PROGRAMS = ['Google/Chrome/Application/chrome.exe', 'Microsoft/Edge/Application/msedge.exe'];
const MAC_APPLICATIONS = ['Google Chrome', 'Chromium', 'Microsoft Edge'];

function candidates(): string[] {
  const { env } = process;
  const searchPath = (env['PATH'] ?? '').split(path.delimiter).filter(Boolean);
  const windowsFolders = ['ProgramFiles', 'ProgramFiles(x86)', 'LOCALAPPDATA'].flatMap((name) => env[name] ?? []);
  return [
    ...PROGRAM_NAMES.flatMap((name) => searchPath.map((folder) => path.join(folder, name))),
    ...WINDOWS_PROGRAMS.flatMap((program) => windowsFolders.map((folder) => path.join(folder, program))),
    ...MAC_APPLICATIONS.map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`),
  ];
}

/** The Chromium, Chrome or Edge of this computer. */
export function findBrowser(): string | undefined {
  return candidates().find((candidate) => fs.existsSync(candidate));
}
