/*
 * Remembers the ids of the chosen printer and template, in signals for the running screens and in
 * `localStore` for the next start. Changes go through the two setters, which keep both places
 * alike. The select methods and `fitTemplateTo` also write their result through them, so asking
 * for a preferred row is at the same time choosing it. The rows themselves are not kept: callers
 * pass in the lists.
 */
import { Injectable, signal } from '@angular/core';
import { LABEL_PROFILES, type LabelProfileCode } from '#common/labels/label-profiles';
import type { PrinterRow } from '#common/labels/printer-records';
import type { ListedLabelTemplate } from '#common/labels/template-records';
import { isOneOf, isRecord, parseJson } from '#common/plain-values';
import { localStore } from '#screens/shared/state/window-storage';
import { isActiveLabelPrinter } from './label-rows';

const PRINTER_KEY = 'ormida.printing.selectedPrinterId';
const TEMPLATE_KEY = 'ormida.printing.selectedTemplateId';

/** The label printer and label template chosen last, so that every printing page opens on the same two. */
@Injectable({ providedIn: 'root' })
export class PrintingSelectionService {
  private readonly printerId = signal(localStore.read(PRINTER_KEY) || null);
  private readonly templateId = signal(localStore.read(TEMPLATE_KEY) || null);

  readonly selectedPrinterId = this.printerId.asReadonly();
  readonly selectedTemplateId = this.templateId.asReadonly();

  setPrinter(id: string | null | undefined): void {
    // A missing or empty id counts as no choice. The line below writes the signal's value rather
    // than the argument, so both places hold the same null.
    this.printerId.set(id || null);
    localStore.write(PRINTER_KEY, this.printerId());
  }

  setTemplate(id: string | null | undefined): void {
    this.templateId.set(id || null);
    localStore.write(TEMPLATE_KEY, this.templateId());
  }

  visibleTemplates(templates: readonly ListedLabelTemplate[]): ListedLabelTemplate[] {
    return templates.filter((template) => template.is_active);
  }

  selectPreferredPrinter(printers: readonly PrinterRow[], defaultPrinter: PrinterRow | null): PrinterRow | null {
    // Candidates in order of preference. A printer can appear several times, which does no harm
    // because the search stops at the first active label printer. If the remembered printer is
    // inactive and the default one is for receipts, the first active 'ZEBRA' label printer is
    // taken.
    const preferences = [
      ...printers.filter(({ id }) => id === this.printerId()),
      ...(defaultPrinter ? [defaultPrinter] : []),
      ...printers.filter((printer) => printer.printer_type === 'ZEBRA'),
      ...printers,
    ];
    const printer = preferences.find(isActiveLabelPrinter) ?? null;
    // Without a usable printer this clears the remembered id.
    this.setPrinter(printer?.id);
    return printer;
  }

  selectPreferredTemplate(
    templates: readonly ListedLabelTemplate[],
    profileCode: LabelProfileCode,
    requestedId?: string | null,
  ): ListedLabelTemplate | null {
    const visible = this.visibleTemplates(templates);
    const ofProfile = visible.filter((template) => template.label_profile === profileCode);
    // The requested template beats the remembered one, and `profileCode` matters only when neither
    // is visible. With an unknown request and a remembered id that is still active, the remembered
    // template stays.
    const template =
      visible.find(({ id }) => id === requestedId) ??
      visible.find(({ id }) => id === this.templateId()) ??
      ofProfile.find((candidate) => candidate.is_default) ??
      ofProfile[0] ??
      visible[0] ??
      null;
    this.setTemplate(template?.id);
    return template;
  }

  isTemplateCompatible({ label_profile: profile }: ListedLabelTemplate, printer: PrinterRow): boolean {
    const listed = parseJson(printer.compatible_profiles);
    const calibrations = parseJson(printer.profile_calibrations_json || '{}');
    // When either column cannot be read as expected, the printer gives no ground to refuse, so
    // every known profile passes. Empty calibrations do not lead here, since they were read as
    // `{}` above.
    if (!Array.isArray(listed) || !isRecord(calibrations)) {
      return isOneOf(LABEL_PROFILES, profile);
    }
    // A calibration stored for a profile counts as support even when the list omits that profile.
    return listed.includes(profile) || Object.hasOwn(calibrations, profile);
  }

  /** Replaces a remembered template that the printer cannot print by the first that it can, and answers that one. */
  fitTemplateTo(printer: PrinterRow, templates: readonly ListedLabelTemplate[]): ListedLabelTemplate | undefined {
    const compatible = templates.filter((template) => this.isTemplateCompatible(template, printer));
    if (compatible.some(({ id }) => id === this.templateId())) {
      return undefined;
    }
    // With no compatible template this clears the remembered id and the answer is undefined, the
    // same answer as when the remembered template still fits.
    this.setTemplate(compatible[0]?.id);
    return compatible[0];
  }
}
