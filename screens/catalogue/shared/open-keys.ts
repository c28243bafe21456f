import { signal } from '@angular/core';

/** Which rows of a list or tree are open. */
export class OpenKeys {
  private readonly keys = signal<ReadonlySet<string>>(new Set());

  has(key: string): boolean {
    return this.keys().has(key);
  }

  toggle(key: string): void {
    const keys = new Set(this.keys());
    if (!keys.delete(key)) {
      keys.add(key);
    }
    this.keys.set(keys);
  }

  openOnly(...keys: string[]): void {
    this.keys.set(new Set(keys));
  }
}
