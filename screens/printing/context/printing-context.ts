import { inject, signal } from '@angular/core';
import type { PrinterRow } from '#common/labels/printer-records';
import type { ListedLabelTemplate } from '#common/labels/template-records';
import { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';
import { APPAREL, profileOf } from './label-rows';
import { PrintingSelectionService } from './printing-selection-service';

/**
 * The printers and active templates of this computer, and the way to the preferred pair. The calibration page and its
 * context bar each hold one. As both take the same way, they end on the same pair whichever is answered first.
 */
export class PrintingContext {
  private readonly client = inject(BarcodeCenterClient);
  private readonly selection = inject(PrintingSelectionService);

  readonly printers = signal<PrinterRow[]>([]);
  readonly templates = signal<ListedLabelTemplate[]>([]);

  async loadLists(): Promise<void> {
    const [printers, templates] = await Promise.all([this.client.getPrinters(), this.client.getTemplates()]);
    this.printers.set(printers);
    this.templates.set(this.selection.visibleTemplates(templates));
  }

  async open(requestedTemplateId?: string | null): Promise<void> {
    await this.loadLists();
    const template = this.selection.selectPreferredTemplate(this.templates(), APPAREL, requestedTemplateId);
    const defaultPrinter = await this.client.getDefaultPrinter(profileOf(template));
    const printer = this.selection.selectPreferredPrinter(this.printers(), defaultPrinter);
    if (printer) {
      this.selection.fitTemplateTo(printer, this.templates());
    }
  }

  rememberedPrinter(): PrinterRow | null {
    return this.printers().find(({ id }) => id === this.selection.selectedPrinterId()) ?? null;
  }

  rememberedTemplate(): ListedLabelTemplate | null {
    return this.templates().find(({ id }) => id === this.selection.selectedTemplateId()) ?? null;
  }
}
