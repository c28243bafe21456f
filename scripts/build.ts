import { messageOf } from '#common/failure-text';
import { buildPageScript, buildScreens } from './builds.ts';

await Promise.all([buildScreens(), buildPageScript()]).catch((failure: unknown) => {
  console.error(messageOf(failure));
  process.exit(1);
});
