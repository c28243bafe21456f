import { inject, Injectable } from '@angular/core';
import { clamp } from '#common/plain-values';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { LineEditing } from '../cart/line-editing';
import { InputQueue } from '../frame/input-queue';
import { SCAN_FIELD } from '../frame/till-focus';
import { ProductSearch } from '../scanning/product-search';
import { arrowStep, type KeyEffect, type KeyPress } from './key-press';

const PAGE = 10;

/** The keys of the line grid and the search list. */
@Injectable()
export class RowKeys {
  private readonly store = inject(PosWorkspaceStore);
  private readonly search = inject(ProductSearch);
  private readonly editing = inject(LineEditing);
  private readonly queue = inject(InputQueue);

  effectOf(press: KeyPress): KeyEffect {
    const { key } = press;
    const step = arrowStep(press);
    const isInScanField = press.target?.id === SCAN_FIELD;
    if (press.modified || this.editing.editingRowId()) {
      return undefined;
    }
    if (step && this.search.searchVisible() && (!press.isTypingTarget || isInScanField)) {
      return () => this.moveHighlight(step);
    }
    if (press.isTypingTarget) {
      return undefined;
    }
    if (key === '+' || key === '-') {
      return () => this.editing.stepSelectedQuantity(key === '+' ? 1 : -1);
    }
    if (key === 'Backspace' && !isInScanField && !this.store.activeSession().scanInput) {
      return () => this.editing.requestRemoveSelected();
    }
    const line = this.store.lines()[this.positionAfter(key) ?? -1];
    return line && (() => this.store.selectRow(line.id));
  }

  /** The list may still be on its way. Then this key and those after it wait for it. */
  private moveHighlight(step: 1 | -1): void {
    if (this.search.lookupBusy()) {
      void this.queue.lineUp(() => this.search.untilAnswered());
      this.queue.hold(() => this.search.moveHighlight(step));
    } else {
      this.search.moveHighlight(step);
    }
  }

  private positionAfter(key: string): number | undefined {
    const lines = this.store.lines();
    const last = lines.length - 1;
    const current = lines.findIndex((line) => line === this.store.selectedLine());
    const positions: Partial<Record<string, number>> = {
      ArrowDown: current + 1,
      ArrowUp: current < 0 ? last : current - 1,
      Home: 0,
      End: last,
      PageDown: Math.max(0, current) + PAGE,
      PageUp: current - PAGE,
    };
    const position = positions[key];
    return position === undefined ? undefined : clamp(position, 0, last);
  }
}
