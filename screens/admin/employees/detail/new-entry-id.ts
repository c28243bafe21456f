import type { WritableSignal } from '@angular/core';

/** An entry whose answer was lost is in the list once that is loaded. What is added next is another one. */
export function renewListedId(newId: WritableSignal<string>, entries: readonly { id: string }[]): void {
  if (entries.some(({ id }) => id === newId())) {
    newId.set(crypto.randomUUID());
  }
}
