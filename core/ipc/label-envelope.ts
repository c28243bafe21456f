/*
 * Wraps label operations so that success and failure come back in the same envelope, with safeText
 * choosing which failure text may be shown.
 */
import { AnswerInParts } from '#common/bridge/answer-in-parts';
import type { LabelEnvelope } from '#common/bridge/groups/barcode-center';

const INTERNAL_DETAIL = /SQLITE|constraint failed|stack/i;

/** Turns a label operation into a handler that never fails: its failure is answered, without internal detail. */
export function enveloped<Args extends unknown[], Data>(
  operation: (...args: Args) => Data | Promise<Data | AnswerInParts<Data>>,
): (...args: Args) => Promise<LabelEnvelope<Data> | AnswerInParts<LabelEnvelope<Data>>> {
  return async (...args) => {
    try {
      // Awaited inside the try, so a rejected promise is caught just like a direct throw.
      const data = await operation(...args);
      const success: Omit<LabelEnvelope<Data> & { success: true }, 'data'> = {
        success: true,
        message: 'OK',
        errors: [],
      };
      // An answer in parts cannot be spread into an object, so the envelope is put around it.
      return data instanceof AnswerInParts ? data.within(success, 'data') : { ...success, data };
    } catch (failure) {
      const message = safeText(failure);
      return { success: false, message, data: null, errors: [message] };
    }
  };
}

function safeText(failure: unknown): string {
  const message = failure instanceof Error ? failure.message : '';
  // 'SQLITE_BUSY' is replaced by the general text, as are empty messages and thrown values that
  // are not an Error.
  return message && !INTERNAL_DETAIL.test(message) ? message : 'Barcode operation failed.';
}
