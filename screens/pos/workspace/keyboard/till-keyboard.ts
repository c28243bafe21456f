import { inject, Injectable } from '@angular/core';
import { OpenBills } from '../bills/open-bills';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { LineEditing } from '../cart/line-editing';
import { ManualEntry } from '../cart/manual-entry';
import { BillingCounter } from '../counters/billing-counter';
import { CashierCounter } from '../counters/cashier-counter';
import { Counter } from '../frame/counter';
import { PosMessages } from '../frame/pos-messages';
import { SCAN_FIELD, TillFocus } from '../frame/till-focus';
import { ProductSearch } from '../scanning/product-search';
import { ScanFlow } from '../scanning/scan-flow';
import { TillAttendance } from '../side-tasks/till-attendance';
import { DialogKeys } from './dialog-keys';
import { isCtrl, isTillKey, type KeyEffect, type KeyPress, NOTHING, readKeyPress } from './key-press';
import { RowKeys } from './row-keys';
import { TillActions } from './till-actions';

/** The one place where a key of the window becomes an action: the open dialog first, then the till, then the grid. */
@Injectable()
export class TillKeyboard {
  private readonly dialogKeys = inject(DialogKeys);
  private readonly rowKeys = inject(RowKeys);
  private readonly actions = inject(TillActions);
  private readonly bills = inject(OpenBills);
  private readonly billing = inject(BillingCounter);
  private readonly cashier = inject(CashierCounter);
  private readonly scanning = inject(ScanFlow);
  private readonly search = inject(ProductSearch);
  private readonly editing = inject(LineEditing);
  private readonly manualEntry = inject(ManualEntry);
  private readonly attendance = inject(TillAttendance);
  private readonly counter = inject(Counter);
  private readonly store = inject(PosWorkspaceStore);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);

  read(event: KeyboardEvent): KeyPress {
    return readKeyPress(event, this.counter.shortcutActionForKey(event.key));
  }

  handleShortcut(event: KeyboardEvent, press: KeyPress): void {
    // A finger that rests on a key must not run through the payment steps, or open one bill after another.
    const isHeldDown = event.repeat && (press.key === 'Enter' || press.key === ' ' || press.action);
    const effect = isHeldDown ? NOTHING : this.effectOf(press);
    if (effect) {
      event.preventDefault();
      event.stopPropagation();
      effect();
    }
  }

  private effectOf(press: KeyPress): KeyEffect {
    const dialog = this.dialogKeys.openDialog();
    if (dialog) {
      return dialog.effectOf(press);
    }
    if (isTillKey(press)) {
      return () => this.handleTillKey(press);
    }
    const rowEffect = this.counter.isCashierCounter() ? undefined : this.rowKeys.effectOf(press);
    const isLost = press.key.length === 1 && !press.isTypingTarget && press.target?.id !== SCAN_FIELD;
    if (!rowEffect && isLost && !press.modified) {
      // A barcode scanned while a row or button has the focus still lands in the scan field, first digit included.
      this.focus.focusScan(true);
    }
    return rowEffect;
  }

  private handleTillKey(press: KeyPress): void {
    if (press.key === 'Escape') {
      this.escape();
    } else if (isCtrl(press, 'a')) {
      this.attendance.openAttendance();
    } else if (press.action) {
      this.actions.executeConfiguredShortcut(press.action);
    } else if (press.isSpaceAction && this.counter.workspaceMode() === 'BILLING') {
      void this.billing.createPendingBill();
    } else if (press.isSpaceAction) {
      this.actions.executeConfiguredShortcut('PAYMENT');
    } else if (!this.counter.isCashierCounter()) {
      this.handleTabKey(press);
    }
  }

  private handleTabKey(press: KeyPress): void {
    if (isCtrl(press, 't')) {
      this.bills.createBill();
    } else if (isCtrl(press, 'w')) {
      this.bills.requestClose();
    } else if (isCtrl(press, 'tab')) {
      this.bills.cycle(press.shift ? -1 : 1);
    } else if (press.digit) {
      this.bills.switchToPosition(press.digit);
    }
  }

  private escape(): void {
    if (this.manualEntry.manualSuggestions().length > 0) {
      this.manualEntry.hideSuggestions();
    } else if (this.editing.editingRowId()) {
      this.editing.cancelQuantityEdit();
    } else if (this.search.searchVisible()) {
      this.scanning.declineProducts();
      this.focus.focusScan();
    } else if (this.manualEntry.holdsBackPayment()) {
      this.manualEntry.leaveOut();
    } else {
      this.messages.clear();
      this.store.dismissMissedScans();
      this.focus.focusScan();
      void this.cashier.refreshSalesQueue();
    }
  }
}
