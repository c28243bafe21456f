/*
 * Prints what an operator command answers, or its failure with exit code 1.
 */
import { messageOf } from '#common/failure-text';
import { runOperatorCommand } from './operator/command-line.ts';

try {
  console.log(await runOperatorCommand(process.argv.slice(2)));
} catch (failure) {
  console.error(messageOf(failure));
  process.exitCode = 1;
}
