import { execFileSync } from 'node:child_process';
import fs from 'node:fs';
import { findBrowser } from '#hosts/browser/find-browser';
import { runTool } from './tools.ts';

/** From the system's packages where we may install them, else Playwright's own download. */
export async function installChromiumWhenMissing(): Promise<void> {
  if (findBrowser()) {
    return;
  }
  console.log('Installing Chromium…');
  if (process.getuid?.() === 0 && fs.existsSync('/usr/bin/apt-get')) {
    const options = { env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }, maxBuffer: Infinity };
    execFileSync('apt-get', ['update', '-qq'], options);
    execFileSync('apt-get', ['install', '-y', '-qq', 'chromium', 'fonts-liberation'], options);
  } else {
    await runTool('playwright', 'install', 'chromium');
  }
}
