import { messageOf } from '#common/failure-text';
import { buildBrowserCore, buildPageScript, buildScreens } from './builds.ts';

await Promise.all([buildScreens(), buildPageScript(), buildBrowserCore()]).catch((failure: unknown) => {
  console.error(messageOf(failure));
  process.exit(1);
});
