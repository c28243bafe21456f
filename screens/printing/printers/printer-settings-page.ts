/*
 * Joins the printer cards and both drawers on one page and provides the store that they share. The
 * store is created with the page, so drafts and messages do not outlive it.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import type { PrinterRow } from '#common/labels/printer-records';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PrintingSelectionService } from '../context/printing-selection-service';
import { PrintingPageShell } from '../frame/printing-page-shell';
import { StatusLine } from '../frame/status-line';
import { PrinterCard } from './printer-card';
import { PrinterDrawer } from './printer-drawer';
import { PrinterSettingsStore } from './printer-settings-store';
import { ReceiptSettingsDrawer } from './receipt-settings-drawer';

@Component({
  selector: 'app-printer-settings-page',
  imports: [UI_KIT, PrinterCard, PrinterDrawer, PrintingPageShell, ReceiptSettingsDrawer, StatusLine],
  providers: [PrinterSettingsStore],
  templateUrl: './printer-settings-page.html',
})
export class PrinterSettingsPage {
  private readonly router = inject(Router);
  private readonly selection = inject(PrintingSelectionService);

  protected readonly store = inject(PrinterSettingsStore);

  constructor() {
    // Not awaited, because a constructor cannot wait. The store reports a failed load through its
    // feedback.
    void this.store.load();
  }

  protected async calibrate({ id }: PrinterRow): Promise<void> {
    // The URL names no printer, so the selection has to be set before the calibration page opens.
    this.selection.setPrinter(id);
    await this.router.navigateByUrl('/settings/printing/calibration');
  }
}
