/*
 * Lists the key hints of the till commands and offers to discard open bills. The discard button
 * appears while at least one unfinished bill exists, and its click is a request to the leave flow,
 * which takes it from there.
 */
import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { OpenBills } from '../bills/open-bills';
import { TillCommands } from '../commands/till-commands';
import { LeaveFlow } from '../shift/leave-flow';

/** Every key of the till, beside the one action that has none on purpose. */
@Component({
  selector: 'app-shortcut-list',
  imports: [UI_KIT],
  template: `
    <div class="om-key-hints" role="group" aria-label="Keyboard shortcuts">
      @for (hint of hints(); track hint.text) {
        <span
          ><kbd>{{ hint.key }}</kbd> {{ hint.text }}</span
        >
      }
    </div>
    @if (bills.unfinishedBillCount() > 0) {
      <button appButton="danger-outline" size="sm" (click)="leaving.requestDiscardExit()">Clear Open Bills</button>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr) 120px;
      align-items: center;
      gap: var(--om-space-3);
      min-height: 36px;
      padding: 0 var(--om-space-3) var(--om-space-2);
    }
  `,
})
export class ShortcutList {
  protected readonly bills = inject(OpenBills);
  protected readonly leaving = inject(LeaveFlow);
  /**
   * Kept as the callable it is, so the template reads the current list. Rows are tracked by text,
   * so each hint needs a distinct one.
   */
  protected readonly hints = inject(TillCommands).hints;
}
