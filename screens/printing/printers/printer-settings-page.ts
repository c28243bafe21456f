import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PrintingPageShell } from '../frame/printing-page-shell';
import { StatusLine } from '../frame/status-line';
import { PrinterCard } from './printer-card';
import { PrinterDrawer } from './printer-drawer';
import { PrinterSettingsStore } from './printer-settings-store';
import { ReceiptSettingsDrawer } from './receipt-settings-drawer';

@Component({
  selector: 'app-printer-settings-page',
  imports: [UI_KIT, PrinterCard, PrinterDrawer, PrintingPageShell, ReceiptSettingsDrawer, RouterLink, StatusLine],
  providers: [PrinterSettingsStore],
  templateUrl: './printer-settings-page.html',
})
export class PrinterSettingsPage {
  protected readonly store = inject(PrinterSettingsStore);

  constructor() {
    void this.store.load();
  }
}
