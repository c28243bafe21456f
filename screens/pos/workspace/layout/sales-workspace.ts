import { Component, inject, signal } from '@angular/core';
import { Timer } from '#screens/shared/state/timer';
import { UI_KIT } from '#screens/shared/ui-kit';
import { BillFigures } from '../bills/bill-figures';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { CartGrid } from '../cart/cart-grid';
import { ScanBar } from '../scanning/scan-bar';
import { BillPreview } from './bill-preview';
import { BillTabs } from './bill-tabs';
import { SalesActions } from './sales-actions';
import { ShortcutList } from './shortcut-list';
import { StatusStrip } from './status-strip';
import { TillHeader } from './till-header';

const CLOCK_TICK_MS = 10_000;

/** The screen of the counters that make bills. */
@Component({
  selector: 'app-sales-workspace',
  imports: [UI_KIT, BillPreview, BillTabs, CartGrid, SalesActions, ScanBar, ShortcutList, StatusStrip, TillHeader],
  templateUrl: './sales-workspace.html',
  styleUrl: './counter-layout.css',
  host: { role: 'region', 'aria-label': 'Sales workspace' },
})
export class SalesWorkspace {
  protected readonly bill = inject(PosWorkspaceStore).activeSession;
  protected readonly figures = inject(BillFigures);
  protected readonly now = signal(new Date());

  constructor() {
    new Timer().every(CLOCK_TICK_MS, () => this.now.set(new Date()));
  }
}
