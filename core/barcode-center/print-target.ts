import type { PrinterRow } from '#common/labels/printer-records';
import type { LabelTemplateRow } from '#common/templates/label-template-row';
import { requireDefaultPrinter } from './printers/default-printers.ts';
import { type LabelProfileRow, requireActiveProfile } from './printers/label-profiles.ts';
import { resolvePrintTemplate } from './templates/template-choice.ts';

/** What labels are printed with: the template decides the label stock, and the stock decides the printer. */
export interface PrintTarget {
  template: LabelTemplateRow;
  profile: LabelProfileRow;
  printer: PrinterRow;
}

export function requirePrintTarget(template: LabelTemplateRow, noPrinterRefusal?: string): PrintTarget {
  const profile = requireActiveProfile(
    template.label_profile_id,
    'The selected template label profile is inactive or missing.',
  );
  const refusal = noPrinterRefusal ?? `Default active printer is missing for ${profile.code}.`;
  return { template, profile, printer: requireDefaultPrinter(profile.code, refusal) };
}

/** For a request whose jobs this computer prints at once. Refused later, they would stay behind in the queue. */
export function assertCanPrintLabels(): void {
  requirePrintTarget(
    resolvePrintTemplate(),
    'No active default printer is configured for the selected label template. Open Settings → Printing & Documents.',
  );
}

/** The columns that bind a job to a target. */
export function bindingColumns({ template, profile, printer }: PrintTarget) {
  return { template_id: template.id, printer_id: printer.id, label_profile_id: profile.id };
}
