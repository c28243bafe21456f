import { computed, inject, Injectable, signal } from '@angular/core';
import { roundMoneyWithEpsilon } from '#common/money';
import { finiteNumber } from '#common/plain-values';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { PosSalesClient } from '../../clients/pos-sales-client';
import type { ManualDraft } from '../bills/bill-session';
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
  private readonly isOpen = signal(false);

  readonly draft = computed(() => this.store.activeSession().manualDraft);
  /** An item that waits to be added cannot be hidden. */
  readonly manualEntryVisible = computed(() => this.isOpen() || this.draft().name !== '');
  readonly manualSuggestions = signal<string[]>([]);
  readonly manualSuggestionIndex = signal(-1);
  readonly manualAmount = computed(() =>
    roundMoneyWithEpsilon(finiteNumber(this.draft().quantity) * finiteNumber(this.draft().price)),
  );

  constructor() {
    this.store.forgetManualItemsOfEmptyBills();
  }

  /** Hides the row only from within it. Whoever has left it open for an earlier item wants to type the next one. */
  toggleManualEntry(): void {
    this.isOpen.set(!this.focus.isWithin('pos-manual-'));
    this.hideSuggestions();
    if (this.isOpen()) {
      this.focus.moveTo('pos-manual-name');
    } else {
      this.focus.focusScan();
    }
  }

  type(typed: Partial<ManualDraft>): void {
    this.store.typeManualItem(typed);
  }

  updateManualName(name: string): Promise<void> {
    this.type({ name });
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
    this.type({ name: name ?? this.draft().name });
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

  addManualItem(): void {
    const { name, quantity, price } = this.draft();
    const result = this.store.addManualItem(name, Number(quantity), Number(price));
    if (!result.ok) {
      this.messages.warn(result.message);
      return;
    }
    this.hideSuggestions();
    this.messages.inform(result.message);
    this.focus.moveTo('pos-manual-name');
  }
}
