import { inject, Injectable } from '@angular/core';
import { LineEditing } from '../cart/line-editing';
import { ManualEntry } from '../cart/manual-entry';
import { TillCommands } from '../commands/till-commands';
import { CashierCounter } from '../counters/cashier-counter';
import { Counter } from '../frame/counter';
import { PosMessages } from '../frame/pos-messages';
import { SCAN_FIELD, TillFocus } from '../frame/till-focus';
import { ProductSearch } from '../scanning/product-search';
import { ScanFlow } from '../scanning/scan-flow';
import { DialogKeys } from './dialog-keys';
import { type KeyEffect, type KeyPress, NOTHING, readKeyPress } from './key-press';
import { RowKeys } from './row-keys';

/** The one place where a key of the window becomes an action: the open dialog first, then the till, then the grid. */
@Injectable()
export class TillKeyboard {
  private readonly dialogKeys = inject(DialogKeys);
  private readonly rowKeys = inject(RowKeys);
  private readonly commands = inject(TillCommands);
  private readonly cashier = inject(CashierCounter);
  private readonly scanning = inject(ScanFlow);
  private readonly search = inject(ProductSearch);
  private readonly editing = inject(LineEditing);
  private readonly manualEntry = inject(ManualEntry);
  private readonly counter = inject(Counter);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);

  read(event: KeyboardEvent): KeyPress {
    return readKeyPress(event, this.counter.cashSessionRequired(), (name) => this.commands.ownsKey(name));
  }

  handleShortcut(event: KeyboardEvent, press: KeyPress): void {
    // A finger that rests on a key must not run through the payment steps, or open one bill after another.
    const isHeldDown = event.repeat && (press.key === 'Enter' || press.key === ' ' || press.command);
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
    const { command, digit } = press;
    if (command) {
      return () => this.commands.runKey(command, digit ?? 0);
    }
    if (press.key === 'Escape') {
      return () => this.escape();
    }
    const rowEffect = this.counter.isCashierCounter() ? undefined : this.rowKeys.effectOf(press);
    // "Qty" has no letters: they begin the name of the garment.
    const beginsName = press.target?.id === 'pos-qty' && /^\p{L}$/u.test(press.key);
    const isLost = press.key.length === 1 && press.target?.id !== SCAN_FIELD && (beginsName || !press.isTypingTarget);
    if (!rowEffect && isLost && !press.modified) {
      // A barcode scanned while a row or button has the focus still lands in the scan field, first digit included.
      this.focus.focusScan(true);
    }
    return rowEffect;
  }

  private escape(): void {
    if (this.manualEntry.manualSuggestions().length > 0) {
      this.manualEntry.hideSuggestions();
    } else if (this.focus.isWithin('pos-manual-')) {
      this.manualEntry.toggleManualEntry();
    } else if (this.editing.editingRowId()) {
      this.editing.cancelQuantityEdit();
    } else if (this.search.searchVisible()) {
      this.scanning.closeSearch();
      this.focus.focusScan();
    } else {
      this.messages.clear();
      this.focus.focusScan();
      void this.cashier.showNextBill();
    }
  }
}
