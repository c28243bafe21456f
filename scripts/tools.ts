import { type ChildProcess, spawn, type StdioOptions } from 'node:child_process';
import { once } from 'node:events';
import path from 'node:path';

export const ROOT = path.resolve(import.meta.dirname, '..');

/** Named by file, because Windows cannot start the shims in node_modules/.bin without a shell. */
const TOOLS = {
  depcruise: 'dependency-cruiser/bin/dependency-cruiser.mjs',
  electron: 'electron/cli.js',
  eslint: 'eslint/bin/eslint.js',
  knip: 'knip/bin/knip.js',
  ng: '@angular/cli/bin/ng.js',
  playwright: '@playwright/test/cli.js',
  prettier: 'prettier/bin/prettier.cjs',
  tsc: 'typescript/bin/tsc',
  vitest: 'vitest/vitest.mjs',
};

export type Tool = keyof typeof TOOLS;

export function startTool(tool: Tool, args: string[], stdio: StdioOptions = 'inherit'): ChildProcess {
  return spawn(process.execPath, [path.join(ROOT, 'node_modules', TOOLS[tool]), ...args], { cwd: ROOT, stdio });
}

/** Keeps the tool's output together, so that several can run side by side. A failure carries that output. */
export async function runTool(tool: Tool, ...args: string[]): Promise<string> {
  const child = startTool(tool, args, ['ignore', 'pipe', 'pipe']);
  let output = '';
  child.stdout?.on('data', (data) => (output += data));
  child.stderr?.on('data', (data) => (output += data));
  const [exitCode] = await once(child, 'close');
  if (exitCode !== 0) {
    throw new Error(`${tool} ${args.join(' ')} failed.\n${output}`);
  }
  return output;
}
