import { computed, inject, Injectable, signal } from '@angular/core';
import { roundMoneyWithEpsilon } from '#common/money';
import { finiteNumber } from '#common/plain-values';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { type ManualDraft, NO_MANUAL_ITEM } from '../bills/bill-session';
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
  /** The item as it stood when it held back a payment. Whatever is typed since makes it another. */
  private refusedDraft: ManualDraft | null = null;

  readonly manualEntryVisible = signal(false);
  readonly draft = computed(() => this.store.activeSession().manualDraft);
  readonly manualSuggestions = signal<string[]>([]);
  readonly manualSuggestionIndex = signal(-1);
  readonly manualAmount = computed(() =>
    roundMoneyWithEpsilon(finiteNumber(this.draft().quantity) * finiteNumber(this.draft().price)),
  );

  constructor() {
    this.store.forgetManualItemsOfEmptyBills();
    // What a reload has interrupted is in sight again.
    this.manualEntryVisible.set(this.store.sessions().some((bill) => bill.manualDraft.name !== ''));
  }

  /** Hides the row only from within it. Whoever has left it open for an earlier item wants to type the next one. */
  toggleManualEntry(): void {
    this.manualEntryVisible.update((visible) => !visible || !this.focus.isWithin('pos-manual-'));
    this.hideSuggestions();
    if (this.manualEntryVisible()) {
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

  /** The row looks like a line of the bill, also to whoever has just hidden it: the customer would not pay for it. */
  refusesPayment(): boolean {
    const { name } = this.draft();
    const isUnadded = name.trim() !== '' && this.manualAmount() > 0;
    if (isUnadded) {
      this.refusedDraft = this.draft();
      this.manualEntryVisible.set(true);
      this.messages.warn(`${name} is not on the bill yet. Press Enter to add it, or Esc to leave it out.`);
      this.focusManualPrice();
    }
    return isUnadded;
  }

  holdsBackPayment(): boolean {
    return this.draft() === this.refusedDraft;
  }

  leaveOut(): void {
    this.messages.inform(`${this.draft().name} was left out.`);
    this.type(NO_MANUAL_ITEM);
    this.focus.focusScan();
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
