import { inject, Injectable, signal } from '@angular/core';
import { PosLookupService } from '#screens/shared/clients/pos-lookup-service';
import type { CartLine, MissedScan } from '../bills/bill-session';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { numericInputValue } from '../controls/typed-numbers';
import { Counter } from '../frame/counter';
import { InputQueue } from '../frame/input-queue';
import { DATABASE_UNAVAILABLE, PosMessages } from '../frame/pos-messages';
import { QUANTITY_EDITOR, TillFocus } from '../frame/till-focus';

/** Changing the quantity of the selected line, and removing it. */
@Injectable()
export class LineEditing {
  private readonly store = inject(PosWorkspaceStore);
  private readonly lookup = inject(PosLookupService);
  private readonly counter = inject(Counter);
  private readonly queue = inject(InputQueue);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);

  readonly editingRowId = signal<string | null>(null);
  readonly quantityDraft = signal('1');
  readonly removeConfirmationVisible = signal(false);

  /** Also of a missed scan: the quantity that is typed behind it is no barcode, nor the quantity of another garment. */
  beginQuantityEdit(): void {
    const row = this.editableLine() ?? this.store.selectedScan();
    if (row) {
      this.quantityDraft.set(String(row.quantity));
      this.editingRowId.set(row.id);
      this.focus.moveTo(QUANTITY_EDITOR);
    }
  }

  updateQuantityDraft(text: string): void {
    this.quantityDraft.set(numericInputValue(text.replace(',', '.')));
  }

  stepQuantityDraft(step: 1 | -1): void {
    const quantity = Number(this.quantityDraft()) || 1;
    this.quantityDraft.set(String(Math.max(1, quantity + step)));
    this.focus.moveTo(QUANTITY_EDITOR);
  }

  async confirmQuantityEdit(): Promise<void> {
    const rowId = this.editingRowId();
    const line = this.store.lines().find(({ id }) => id === rowId);
    this.editingRowId.set(null);
    if (line) {
      await this.changeQuantity(line, Number(this.quantityDraft()));
    } else if (rowId) {
      this.store.countMissedScan(rowId, Number(this.quantityDraft()));
      this.focus.focusScan();
    }
  }

  cancelQuantityEdit(): void {
    this.editingRowId.set(null);
    this.focus.focusScan();
  }

  async stepSelectedQuantity(step: 1 | -1): Promise<void> {
    const line = this.editableLine();
    if (line) {
      await this.changeQuantity(line, Math.max(1, line.quantity + step));
    }
  }

  /** What is not on the bill needs no question. */
  requestRemoveSelected(): void {
    const scan = this.store.selectedScan();
    if (scan) {
      this.leaveOff(scan);
    } else if (this.store.selectedLine()) {
      this.removeConfirmationVisible.set(true);
      // Not to "Remove": a Space that follows was meant for the payment.
      this.focus.focusScan();
    }
  }

  leaveOff(scan: MissedScan): void {
    this.store.leaveOff(scan.id);
    this.focus.focusScan();
  }

  confirmRemoveSelected(): void {
    const { discountType } = this.store.activeSession();
    this.store.removeSelected();
    this.messages.clear();
    if (discountType && !this.store.activeSession().discountType) {
      this.messages.inform('The discount went with the last item.');
    }
    this.cancelRemoveSelected();
  }

  cancelRemoveSelected(): void {
    this.removeConfirmationVisible.set(false);
    this.focus.focusScan();
  }

  private editableLine(): CartLine | undefined {
    const line = this.counter.canAction('POS_QTY') ? this.store.selectedLine() : undefined;
    if (line?.sellOverride) {
      this.messages.warn('A damaged physical item remains an exact single-item line.');
      return undefined;
    }
    return line;
  }

  private async changeQuantity(line: CartLine, quantity: number): Promise<void> {
    this.focus.focusScan();
    if (!(quantity > 0)) {
      this.messages.warn('Quantity must be at least 1.');
      return;
    }
    await this.queue.lineUp(() => this.resize(line, quantity));
  }

  private async resize(line: CartLine, quantity: number): Promise<void> {
    const isMore = quantity > line.quantity;
    // Less is refused only for part of a piece, and then all of it is still to be sold.
    const missing = isMore ? quantity - line.quantity : quantity;
    try {
      const available = isMore && line.skuId ? await this.lookup.getAvailableProductItems(line.skuId) : [];
      const { ok, message } = this.store.changeQuantity(line.id, quantity, available);
      if (ok) {
        this.messages.clear();
      } else {
        this.store.noteMissedQuantity(line, missing);
        this.messages.warn(message);
      }
    } catch (failure) {
      this.store.noteMissedQuantity(line, missing);
      this.messages.failToRead(failure, DATABASE_UNAVAILABLE);
    }
  }
}
