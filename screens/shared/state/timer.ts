import { DestroyRef, inject } from '@angular/core';

/** One timer that ends with the component or store in whose fields it is created. Starting it again replaces it. */
export class Timer {
  private readonly lifetime = inject(DestroyRef);
  private handle: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    this.lifetime.onDestroy(() => {
      this.cancel();
    });
  }

  after(milliseconds: number, step: () => unknown): void {
    this.cancel();
    if (!this.lifetime.destroyed) {
      this.handle = setTimeout(step, milliseconds);
    }
  }

  every(milliseconds: number, step: () => unknown): void {
    this.after(milliseconds, () => {
      this.every(milliseconds, step);
      step();
    });
  }

  cancel(): void {
    clearTimeout(this.handle);
  }
}
