import type { PrintResult } from '#common/sales/print-result';

/** Longer than a slow computer takes to print one copy. */
const PATIENCE_MS = 15_000;
/** Behind a print that hangs no other comes out. */
const PATIENCE_BEHIND_MS = 500;

const NO_ANSWER: PrintResult = {
  success: false,
  message: 'The receipt printer has not answered yet. Reprint available.',
};

const patiences = new Set<NodeJS.Timeout>();
let hangingPrints = 0;

/** A printer that has ended a job does not hang, however many copies are still to come. */
export function noteJobEnd(): void {
  patiences.forEach((patience) => patience.refresh());
}

/** The next customer does not wait for a printer that hangs. The print goes on, and may still succeed. */
export async function unlessItHangs(print: Promise<PrintResult>): Promise<PrintResult> {
  const { promise: noAnswer, resolve } = Promise.withResolvers<PrintResult>();
  const giveUp = () => {
    hangingPrints++;
    void Promise.allSettled([print]).then(() => hangingPrints--);
    resolve(NO_ANSWER);
  };
  const patience = setTimeout(giveUp, hangingPrints > 0 ? PATIENCE_BEHIND_MS : PATIENCE_MS);
  patiences.add(patience);
  return Promise.race([print, noAnswer]).finally(() => {
    clearTimeout(patience);
    patiences.delete(patience);
  });
}
