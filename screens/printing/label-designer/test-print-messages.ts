/*
 * Puts test printing into words for the user, before and after the attempt. One function looks for
 * a reason not to print at all; the other turns a failure into a short sentence, or passes its own
 * message on when no pattern fits.
 */
import type { LabelLayout } from '#common/labels/layout';
import { failureText } from '#screens/shared/format/failure-text';
import type { PreviewTemplate } from '../preview/label-geometry';

const GENERAL_FAILURE = 'Print failed. Check printer connection.';

/** The first pattern that a failure's message matches gives the sentence to show. */
const PLAIN_WORDS: [RegExp, string][] = [
  [/no label printer|printer is not configured|no active default printer/i, 'Printer is not configured.'],
  [/EAN-?13/i, 'Barcode value is invalid for EAN-13.'],
  [/outside the (label|printable)/i, 'Template contains an object outside the printable area.'],
  [/offline|communicat|USB|removed|not reachable/i, 'Unable to communicate with Zebra printer.'],
  [/RAW|spool|Windows|IPC|remote method|PowerShell|WritePrinter/i, GENERAL_FAILURE],
];

export function testPrintError(failure: unknown): string {
  const message = failureText(failure, GENERAL_FAILURE).trim();
  // The order of the patterns decides: a message naming both EAN-13 and an offline printer is
  // shown as a barcode problem.
  return PLAIN_WORDS.find(([pattern]) => pattern.test(message))?.[1] ?? message;
}

/** Why the layout is not worth a label, or an empty text. */
export function testPrintRefusal(template: PreviewTemplate, layout: LabelLayout): string {
  // Written as a negation so that a size of NaN is refused too.
  if (!(template.label_width > 0 && template.label_height > 0)) {
    return 'Cannot test print because the template dimensions are invalid.';
  }
  const visible = layout.fields.filter((field) => field.visible);
  if (visible.length === 0) {
    return 'Cannot test print because the template has no visible objects.';
  }
  // A missing position counts as 0 and a missing size as 1, so both pass. An x of -1 or a width of
  // 0 is refused.
  const hasInvalidBox = visible.some(
    ({ x, y, width, height }) => (x ?? 0) < 0 || (y ?? 0) < 0 || (width ?? 1) <= 0 || (height ?? 1) <= 0,
  );
  return hasInvalidBox ? 'Cannot test print because an object has invalid position or dimensions.' : '';
}
