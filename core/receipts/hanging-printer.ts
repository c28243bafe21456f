import type { PrintResult } from '#common/sales/print-result';

/** Longer than a slow computer takes to print. */
const PATIENCE_MS = 15_000;

const NO_ANSWER: PrintResult = {
  success: false,
  message: 'The receipt printer has not answered yet. Reprint available.',
};

/** The next customer does not wait for a printer that hangs. The print goes on, and may still succeed. */
export async function unlessItHangs(print: Promise<PrintResult>): Promise<PrintResult> {
  let patience: NodeJS.Timeout | undefined;
  const noAnswer = new Promise<PrintResult>((resolve) => {
    patience = setTimeout(resolve, PATIENCE_MS, NO_ANSWER);
  });
  return Promise.race([print, noAnswer]).finally(() => clearTimeout(patience));
}
