import { computed, inject, Injectable, signal } from '@angular/core';
import { roundMoneyWithEpsilon } from '#common/money';
import { finiteNumber } from '#common/plain-values';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';

/** The row in which something that is not in the catalogue is typed onto the bill. */
@Injectable()
export class ManualEntry {
  private readonly store = inject(PosWorkspaceStore);
  private readonly sales = inject(PosSalesClient);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);
  private readonly suggestionRequest = new LatestRequest();

  readonly manualEntryVisible = signal(false);
  readonly manualName = signal('');
  readonly manualQty = signal('1');
  readonly manualPrice = signal('');
  readonly manualSuggestions = signal<string[]>([]);
  readonly manualSuggestionIndex = signal(-1);
  readonly manualAmount = computed(() =>
    roundMoneyWithEpsilon(finiteNumber(this.manualQty()) * finiteNumber(this.manualPrice())),
  );

  toggleManualEntry(): void {
    this.manualEntryVisible.update((visible) => !visible);
    this.hideSuggestions();
    if (this.manualEntryVisible()) {
      this.focus.moveTo('pos-manual-name');
    } else {
      this.focus.focusScan();
    }
  }

  updateManualName(name: string): Promise<void> {
    this.manualName.set(name);
    this.manualSuggestionIndex.set(-1);
    return this.suggestionRequest.run(
      () => this.sales.manualItemSuggestions(name),
      (names) => this.manualSuggestions.set(names),
      () => this.manualSuggestions.set([]),
    );
  }

  moveSuggestion(step: 1 | -1): void {
    const last = this.manualSuggestions().length - 1;
    this.manualSuggestionIndex.update((index) =>
      index < 0 && step < 0 ? last : Math.min(last, Math.max(0, index + step)),
    );
  }

  /** Without a suggestion the name stays as typed. */
  chooseManualSuggestion(name = this.manualSuggestions()[this.manualSuggestionIndex()]): void {
    this.manualName.set(name ?? this.manualName());
    this.hideSuggestions();
    this.focus.moveTo('pos-manual-qty');
  }

  hideSuggestions(): void {
    this.suggestionRequest.cancel();
    this.manualSuggestions.set([]);
    this.manualSuggestionIndex.set(-1);
  }

  focusManualPrice(): void {
    this.focus.moveTo('pos-manual-price');
  }

  /** The row looks like a line of the bill, and the customer would leave without paying for it. */
  refusesPayment(): boolean {
    const isUnadded = this.manualEntryVisible() && this.manualName().trim() !== '' && this.manualAmount() > 0;
    if (isUnadded) {
      this.messages.warn(`${this.manualName()} is not on the bill yet. Press Enter to add it, or empty its name.`);
      this.focusManualPrice();
    }
    return isUnadded;
  }

  addManualItem(): void {
    const result = this.store.addManualItem(this.manualName(), Number(this.manualQty()), Number(this.manualPrice()));
    if (!result.ok) {
      this.messages.warn(result.message);
      return;
    }
    this.manualName.set('');
    this.manualQty.set('1');
    this.manualPrice.set('');
    this.hideSuggestions();
    this.messages.inform(result.message);
    this.focus.moveTo('pos-manual-name');
  }
}
