import { spawn } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { shippedFile } from '#core/platform/platform';
import { processFailure, processOutput, type SpoolerHost } from './spooler-host.ts';

/** The Windows print spooler, driven by one PowerShell process per operation. */
export const powerShellHost: SpoolerHost = {
  isWindows: () => process.platform === 'win32',

  spawnPowerShell(script, variables, timeoutMs) {
    const text = readFileSync(shippedFile(`core/spooler/scripts/${script}.ps1`), 'utf8');
    const encoded = Buffer.from(text, 'utf16le').toString('base64');

    return new Promise((resolve) => {
      const child = spawn('powershell.exe', ['-NoLogo', '-NoProfile', '-NonInteractive', '-EncodedCommand', encoded], {
        env: { ...process.env, ...variables },
        stdio: ['ignore', 'pipe', 'pipe'],
        windowsHide: true,
      });
      let output = '';
      let errorOutput = '';
      child.stdout.setEncoding('utf8').on('data', (chunk: string) => (output += chunk));
      child.stderr.setEncoding('utf8').on('data', (chunk: string) => (errorOutput += chunk));

      const timeout = setTimeout(() => {
        child.kill();
        resolve(processFailure('SPOOLER_TIMEOUT'));
      }, timeoutMs);

      child.on('error', (failure) => {
        clearTimeout(timeout);
        resolve(processFailure('SPOOLER_START_FAILED', failure.message));
      });
      child.on('close', (exitCode) => {
        clearTimeout(timeout);
        const detail = errorOutput.trim() || output.trim();
        resolve(exitCode === 0 ? processOutput(output.trim()) : processFailure('SPOOLER_REJECTED', detail));
      });
    });
  },
};
