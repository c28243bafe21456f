import { createHash } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import type { BuildOptions } from 'esbuild';
import { readTextIfPresent } from '#core/platform/atomic-file';
import { ROOT, runTool } from './tools.ts';

const CORE_OUTPUT = 'dist/browser-core';
const CORE_SOURCES = ['{cloud,common,core,hosts}/**/*.ts', 'package.json', 'scripts/builds.ts'];
/** The core starts these by path, and looks for them beside its own bundle. */
const THREAD_ENTRIES = [
  'core/main/background-worker.ts',
  'core/ai-purchase/reading-worker.ts',
  'hosts/provisioning/cloud-worker.ts',
];

function fingerprintOf(sources: string[]): string {
  const hash = createHash('sha256');
  for (const file of fs.globSync([...sources, 'package-lock.json'], { cwd: ROOT, exclude: ['**/*.test.ts'] }).sort()) {
    const stats = fs.statSync(path.join(ROOT, file));
    if (stats.isFile()) {
      hash.update(`${file} ${stats.size} ${stats.mtimeMs}\n`);
    }
  }
  return hash.digest('hex');
}

function stampPathOf(output: string): string {
  return path.join(ROOT, output, '.sources');
}

async function buildWhenStale(name: string, output: string, sources: string[], build: () => Promise<unknown>) {
  const stampPath = stampPathOf(output);
  const fingerprint = fingerprintOf(sources);
  if (readTextIfPresent(stampPath) !== fingerprint) {
    console.log(`Building ${name}…`);
    await build();
    fs.writeFileSync(stampPath, fingerprint);
  }
}

async function bundle(options: BuildOptions): Promise<void> {
  const { build } = await import('esbuild');
  await build({ absWorkingDir: ROOT, bundle: true, logLevel: 'warning', ...options });
}

export function buildScreens(): Promise<void> {
  return buildWhenStale('the screens', 'dist/screens', ['screens/**', 'common/**', 'angular.json'], () =>
    runTool('ng', 'build'),
  );
}

export function buildPageScript(): Promise<void> {
  return buildWhenStale('the browser host', 'dist/browser-host', ['hosts/browser/**', 'common/**'], () =>
    bundle({ entryPoints: ['hosts/browser/page/page.ts'], outdir: 'dist/browser-host', format: 'iife' }),
  );
}

/** Bundled, the core starts much sooner and does not hold Node's TypeScript support in memory. */
export function buildBrowserCore(): Promise<void> {
  return buildWhenStale('the core', CORE_OUTPUT, CORE_SOURCES, () =>
    bundle({
      entryPoints: ['hosts/browser/main.ts', 'hosts/browser/core-process.ts', ...THREAD_ENTRIES],
      entryNames: '[name]',
      outdir: CORE_OUTPUT,
      platform: 'node',
      format: 'esm',
      external: ['better-sqlite3', 'ws'],
    }),
  );
}

/** The file that starts the browser host: the bundle when it is up to date, else the sources. */
export function browserHostEntry(): string {
  const isBuilt = readTextIfPresent(stampPathOf(CORE_OUTPUT)) === fingerprintOf(CORE_SOURCES);
  return path.join(ROOT, isBuilt ? `${CORE_OUTPUT}/main.js` : 'hosts/browser/main.ts');
}

export async function buildElectronHost(): Promise<void> {
  await bundle({
    entryPoints: ['hosts/electron/main.ts', 'cloud/cli.ts', ...THREAD_ENTRIES],
    entryNames: '[name]',
    outdir: 'dist/electron',
    platform: 'node',
    format: 'esm',
    packages: 'external',
  });
  // A sandboxed preload script is one CommonJS file.
  await bundle({
    entryPoints: ['hosts/electron/preload.ts'],
    outfile: 'dist/electron/preload.cjs',
    format: 'cjs',
    external: ['electron'],
  });
}
