import { computed, signal } from '@angular/core';
import { roundMoneyWithEpsilon } from '#common/money';
import { finiteNumber, sum } from '#common/plain-values';
import type { CashCount } from '#common/sales/cash-session';
import { digitsOf, numericInputValue } from './typed-numbers';

const CASH_DENOMINATIONS = [500, 200, 100, 50, 20, 10];
const NO_NOTES = CASH_DENOMINATIONS.map((value) => ({ value, count: 0 }));

/** Cash counted by its notes and coins: a drawer, or what a customer hands over. */
export class NoteCount {
  readonly notes = signal(NO_NOTES);
  readonly coins = signal('');
  readonly coinsAmount = computed(() => finiteNumber(this.coins()));
  readonly total = computed(() =>
    roundMoneyWithEpsilon(sum(this.notes(), ({ value, count }) => value * count) + this.coinsAmount()),
  );

  constructor(private readonly coinUnit: 'RUPEES' | 'PAISE') {}

  setCount(value: number, text: string): void {
    const count = finiteNumber(digitsOf(text));
    this.notes.update((notes) => notes.map((note) => (note.value === value ? { value, count } : note)));
  }

  stepCount(value: number, step: 1 | -1): void {
    const count = this.notes().find((note) => note.value === value)?.count ?? 0;
    this.setCount(value, String(Math.max(0, count + step)));
  }

  setCoins(text: string): void {
    this.coins.set(this.coinUnit === 'PAISE' ? numericInputValue(text, 2) : digitsOf(text));
  }

  stepCoins(step: 1 | -1): void {
    this.setCoins(String(Math.max(0, roundMoneyWithEpsilon(this.coinsAmount() + step))));
  }

  clear(): void {
    this.notes.set(NO_NOTES);
    this.coins.set('');
  }

  toCashCount(): CashCount {
    const counts = Object.fromEntries(this.notes().map(({ value, count }) => [value, count]));
    return { counts, coins: this.coinsAmount(), total: this.total() };
  }
}
