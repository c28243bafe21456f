import { OUTDATED_SAVES } from '#common/known-failures';

/** A save may name the state of the record that it was made over. Without it, it replaces whatever is stored. */
export function requireUnchanged<State>(record: string, expected: State | undefined, stored: State | undefined): void {
  if (expected !== undefined && expected !== stored) {
    throw new Error(`This ${record} ${OUTDATED_SAVES.entry}`);
  }
}
