import type { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';

const MOST_POLLS = 200;
const POLL_PAUSE_MS = 250;
const FAILING_STATUSES = ['FAILED', 'CANCELLED', 'RECOVERY_REQUIRED'];

/** Ends when the printer has taken every label. It waits through a pause, and giving up does not stop the run. */
export async function waitForExecution(
  client: Pick<BarcodeCenterClient, 'getPrintExecution'>,
  executionId: string,
): Promise<void> {
  for (let poll = 0; poll < MOST_POLLS; poll++) {
    const execution = await client.getPrintExecution(executionId);
    if (!execution) {
      throw new Error('Print execution was not found.');
    }
    if (execution.status === 'COMPLETED') {
      return;
    }
    if (FAILING_STATUSES.includes(execution.status)) {
      throw new Error(execution.error_message || `Print ${execution.status.toLowerCase()}.`);
    }
    await new Promise((resolve) => setTimeout(resolve, POLL_PAUSE_MS));
  }
  throw new Error('Printer acceptance timed out.');
}
