/*
 * Hands the tab strip of open bills its shared services; it keeps no state of its own.
 */
import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { isUnfinished } from '../bills/bill-session';
import { OpenBills } from '../bills/open-bills';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { Counter } from '../frame/counter';

@Component({
  selector: 'app-bill-tabs',
  imports: [UI_KIT],
  templateUrl: './bill-tabs.html',
  styleUrls: ['./tab-strip.css', './bill-tabs.css'],
})
export class BillTabs {
  protected readonly store = inject(PosWorkspaceStore);
  protected readonly bills = inject(OpenBills);
  protected readonly counter = inject(Counter);
  /**
   * Templates reach class members but not imports, so the function is put on the instance for the
   * markup to call.
   */
  protected readonly isUnfinished = isUnfinished;
}
