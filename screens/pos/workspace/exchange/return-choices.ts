import { computed, inject, Injectable, signal } from '@angular/core';
import { roundMoneyWithEpsilon } from '#common/money';
import { clamp, sum } from '#common/plain-values';
import type { ExchangeableLine, ExchangeEligibility, ExchangeSelection } from '#common/sales/exchange';
import { TillFocus } from '../frame/till-focus';

/** The bill that goods come back from, and how many units of each of its lines are chosen. */
@Injectable()
export class ReturnChoices {
  private readonly focus = inject(TillFocus);
  private readonly exchangeSelected = signal<Partial<Record<string, number>>>({});
  private readonly eligibleLines = computed(() => this.exchangeSale()?.items.filter((line) => line.eligible) ?? []);

  readonly exchangeSale = signal<ExchangeEligibility | null>(null);
  /** The row that the arrow keys and Space act on. */
  readonly exchangeActiveItemId = signal<string | null>(null);
  readonly exchangeSelectedTotal = computed(() =>
    sum(this.eligibleLines(), (line) => roundMoneyWithEpsilon(line.unitValue * this.quantityOf(line))),
  );

  /** Shows a bill, or none, with nothing chosen. */
  reset(sale: ExchangeEligibility | null): void {
    this.exchangeSale.set(sale);
    this.exchangeSelected.set({});
    this.exchangeActiveItemId.set(null);
  }

  setExchangeSale(sale: ExchangeEligibility): void {
    this.reset(sale);
    const isScanned = ({ saleItemId }: ExchangeableLine) => !sale.scanned || saleItemId === sale.scanned.saleItemId;
    // In place of a garment that cannot be returned, no other may be.
    const line = this.eligibleLines().find(isScanned);
    if (line) {
      this.focusRow(line);
    } else {
      this.focus.moveTo('pos-exchange-cancel');
    }
  }

  quantityOf(line: ExchangeableLine): number {
    return this.exchangeSelected()[line.saleItemId] ?? 0;
  }

  /** Zero for a line that cannot be returned. */
  exchangeEligibleNumber(line: ExchangeableLine): number {
    return this.eligibleLines().indexOf(line) + 1;
  }

  toggleExchangeItem(line: ExchangeableLine | undefined): void {
    if (!line?.eligible) {
      return;
    }
    const isChosen = this.quantityOf(line) === 0;
    this.choose(line, isChosen ? 1 : 0);
    this.focusRow(line);
    if (isChosen && line.remainingQuantity > 1) {
      this.focus.moveTo(`exchange-qty-${line.saleItemId}`);
    }
  }

  toggleExchangeItemByNumber(number: number): void {
    this.toggleExchangeItem(this.eligibleLines()[number - 1]);
  }

  toggleActiveExchangeItem(): void {
    this.toggleExchangeItem(this.activeLine());
  }

  setExchangeQuantity(line: ExchangeableLine, text: string): void {
    this.choose(line, clamp(Math.trunc(Number(text)) || 1, 1, line.remainingQuantity));
  }

  finishExchangeQuantityEdit(): void {
    this.focusRow(this.activeLine());
  }

  moveExchangeActiveItem(step: 1 | -1): void {
    const lines = this.eligibleLines();
    const position = lines.findIndex((line) => line === this.activeLine());
    this.focusRow(lines.at((Math.max(0, position) + step) % lines.length));
  }

  /** The unit that was scanned is the one on the counter, so it goes back before the others of its line. */
  selections(): ExchangeSelection[] {
    const scannedItemId = this.exchangeSale()?.scanned?.productItemId;
    const scannedFirst = (first: string, second: string) =>
      Number(second === scannedItemId) - Number(first === scannedItemId);
    return this.eligibleLines()
      .filter((line) => this.quantityOf(line) > 0)
      .map((line) => ({
        originalSaleItemId: line.saleItemId,
        quantity: this.quantityOf(line),
        productItemIds: line.productItemIds.toSorted(scannedFirst).slice(0, this.quantityOf(line)),
      }));
  }

  private activeLine(): ExchangeableLine | undefined {
    return this.eligibleLines().find((line) => line.saleItemId === this.exchangeActiveItemId());
  }

  private choose(line: ExchangeableLine, quantity: number): void {
    this.exchangeSelected.update((selected) => ({ ...selected, [line.saleItemId]: quantity }));
  }

  private focusRow(line: ExchangeableLine | undefined): void {
    if (line) {
      this.exchangeActiveItemId.set(line.saleItemId);
      this.focus.moveTo(`exchange-row-${line.saleItemId}`);
    }
  }
}
