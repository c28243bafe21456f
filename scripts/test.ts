import { once } from 'node:events';
import { messageOf } from '#common/failure-text';
import { buildBrowserCore, buildElectronHost, buildPageScript, buildScreens } from './builds.ts';
import { installChromiumWhenMissing } from './install-chromium.ts';
import { runTool, startTool, type Tool } from './tools.ts';

const TYPED_FOLDERS = ['common', 'core', 'cloud', 'hosts', 'screens', 'scripts', 'tests'];

type Checks = Record<string, () => Promise<unknown>>;

const failed: string[] = [];

async function runSideBySide(checks: Checks): Promise<void> {
  const runs = Object.entries(checks).map(async ([name, check]) => {
    const startedAt = Date.now();
    try {
      const output = await check();
      console.log(`✓ ${name} (${Math.round((Date.now() - startedAt) / 1000)} s)`);
      if (typeof output === 'string' && output.trim()) {
        console.log(output.trimEnd());
      }
    } catch (failure) {
      failed.push(name);
      console.log(`✗ ${name}\n${messageOf(failure)}`);
    }
  });
  await Promise.all(runs);
}

/** For a tool that runs alone and long, so that its progress shows. */
async function runInView(tool: Tool, ...args: string[]): Promise<void> {
  const [exitCode] = await once(startTool(tool, args), 'exit');
  if (exitCode !== 0) {
    throw new Error(`${tool} failed.`);
  }
}

await installChromiumWhenMissing();

await runSideBySide({
  format: () => runTool('prettier', '--check', '--log-level', 'warn', '.'),
  lint: () => runTool('eslint', '--max-warnings', '0', '.'),
  'import rules': () => runTool('depcruise', ...TYPED_FOLDERS),
  'unused code': () => runTool('knip'),
  types: async () => {
    for (const folder of [...TYPED_FOLDERS, 'screens/tsconfig.test.json']) {
      await runTool('tsc', '-p', folder);
    }
  },
  build: () => Promise.all([buildScreens(), buildPageScript(), buildBrowserCore(), buildElectronHost()]),
});

// One after the other: each fills the processors, and a starved test would fail on its time-outs.
await runSideBySide({ tests: () => runInView('vitest', 'run') });
if (!failed.includes('build')) {
  await runSideBySide({ 'browser tests': () => runInView('playwright', 'test') });
}

console.log(failed.length === 0 ? '\nEvery check passed.' : `\nFailed: ${failed.join(', ')}.`);
process.exitCode = failed.length === 0 ? 0 : 1;
