import type { PrintResult } from '#common/sales/print-result';

/** Longer than a slow computer takes to print. */
const PATIENCE_MS = 15_000;
/** Behind a print that hangs no other comes out. */
const PATIENCE_BEHIND_MS = 500;

const NO_ANSWER: PrintResult = {
  success: false,
  message: 'The receipt printer has not answered yet. Reprint available.',
};

let hangingPrints = 0;

/** The next customer does not wait for a printer that hangs. The print goes on, and may still succeed. */
export async function unlessItHangs(print: Promise<PrintResult>): Promise<PrintResult> {
  let patience: NodeJS.Timeout | undefined;
  const noAnswer = new Promise<PrintResult>((resolve) => {
    const giveUp = () => {
      hangingPrints++;
      void Promise.allSettled([print]).then(() => hangingPrints--);
      resolve(NO_ANSWER);
    };
    patience = setTimeout(giveUp, hangingPrints > 0 ? PATIENCE_BEHIND_MS : PATIENCE_MS);
  });
  return Promise.race([print, noAnswer]).finally(() => clearTimeout(patience));
}
