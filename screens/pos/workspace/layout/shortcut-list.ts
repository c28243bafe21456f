import { Component, computed, inject } from '@angular/core';
import { POS_ACTIONS, type PosAction } from '#common/sales/pos-shortcuts';
import { UI_KIT } from '#screens/shared/ui-kit';
import { OpenBills } from '../bills/open-bills';
import { Counter } from '../frame/counter';
import { LeaveFlow } from '../frame/leave-flow';

const LABELS: Record<PosAction, string> = {
  SCAN: 'Scan',
  NEW_BILL: 'New',
  CUSTOMER: 'Customer',
  EDIT_BILL: 'Edit Bill',
  QUANTITY: 'Qty',
  DISCOUNT: 'Discount',
  EXCHANGE: 'Exchange',
  PAYMENT: 'Payment',
  INVENTORY_CHECK: 'Inventory',
  REPRINT: 'Reprint',
  CANCEL_BILL: 'Cancel Bill',
  MANUAL_ITEM: 'Manual item',
};

const FIXED_KEYS = [
  { key: 'Ctrl+A', label: 'Attendance' },
  { key: 'Ctrl+T', label: 'New tab' },
  { key: 'Ctrl+W', label: 'Close tab' },
  { key: 'Ctrl+Tab', label: 'Next' },
  { key: 'Ctrl+Shift+Tab', label: 'Previous' },
  { key: 'Ctrl/Alt+1…9', label: 'Bills' },
  { key: 'Del', label: 'Remove row' },
];

/** Every key of the till, beside the one action that has none on purpose. */
@Component({
  selector: 'app-shortcut-list',
  imports: [UI_KIT],
  template: `
    <div class="om-key-hints" role="group" aria-label="Keyboard shortcuts">
      @for (shortcut of shortcuts(); track shortcut.label) {
        <span
          ><kbd>{{ shortcut.key }}</kbd> {{ shortcut.label }}</span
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
  private readonly counter = inject(Counter);

  protected readonly bills = inject(OpenBills);
  protected readonly leaving = inject(LeaveFlow);
  protected readonly shortcuts = computed(() => [
    ...POS_ACTIONS.map((action) => ({ key: this.counter.shortcutLabel(action), label: LABELS[action] })),
    ...FIXED_KEYS,
  ]);
}
