import { fork } from 'node:child_process';
import { once } from 'node:events';
import os from 'node:os';
import path from 'node:path';
import { CORE_FLAGS } from '#hosts/browser/core-flags';
import '../scripts/build.ts';
import { measureBareSqlite } from './bare-sqlite.ts';
import type { Figure } from './figure.ts';
import { GROUP_NAMES, groupNamed } from './groups.ts';
import { Report } from './report.ts';
import { buildShopWhenMissing, scratchFolder, type ShopSize, withCopyOf } from './shops/kept-shops.ts';

const USAGE = `Usage: npm run bench [-- group ...]
Groups: ${GROUP_NAMES.join(', ')}
The two shops are built once and kept in .cache/bench. Delete that folder to have them built again.`;

async function measureInOwnProcess(group: string, folder: string): Promise<Figure[]> {
  let figures: Figure[] | undefined;
  const child = fork(path.join(import.meta.dirname, 'measure-group.ts'), [group, folder], { execArgv: CORE_FLAGS });
  child.on('message', (message: Figure[]) => (figures = message));
  await once(child, 'close');
  if (!figures) {
    throw new Error(`The group "${group}" failed.`);
  }
  return figures;
}

async function measureOn(size: ShopSize, group: string): Promise<Figure[]> {
  return groupNamed(group).shops.includes(size) ? withCopyOf(size, (folder) => measureInOwnProcess(group, folder)) : [];
}

/** Answers the exit code. */
async function run(groups: string[]): Promise<number> {
  await buildShopWhenMissing('small');
  await buildShopWhenMissing('large');

  const report = new Report(await measureBareSqlite(scratchFolder('bare')));
  for (const group of groups) {
    const onSmall = await measureOn('small', group);
    report.addGroup(group, await measureOn('large', group), onSmall);
  }

  const load = os.loadavg().map((average) => average.toFixed(1));
  console.log(`\n${os.availableParallelism()} processors, load ${load.join(', ')}, Node ${process.versions.node}.`);
  console.log(report.missed.length === 0 ? 'Every target is met.' : ['Missed:', ...report.missed].join('\n  '));
  return report.missed.length === 0 ? 0 : 1;
}

const chosen = process.argv.slice(2);
if (chosen.every((name) => GROUP_NAMES.includes(name))) {
  process.exitCode = await run(chosen.length > 0 ? chosen : GROUP_NAMES);
} else {
  console.error(USAGE);
  process.exitCode = 2;
}
