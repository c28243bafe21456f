import { computed, signal } from '@angular/core';

export type LeaveChoice = 'STAY' | 'CLEAR' | 'SAVE';

/** The question before a changed draft is left, which holds a navigation until it is answered. */
export class LeaveQuestion {
  private readonly settle = signal<((leaves: boolean) => void) | null>(null);

  readonly isOpen = computed(() => this.settle() !== null);

  ask(): Promise<boolean> {
    this.answer(false);
    return new Promise((resolve) => this.settle.set(resolve));
  }

  answer(leaves: boolean): void {
    this.settle()?.(leaves);
    this.settle.set(null);
  }
}
