import { parseJson } from '#common/plain-values';

/** Storage for preferences: what cannot be read counts as absent, and what cannot be written is let go. */
class ForgivingStorage {
  constructor(private readonly storage: () => Storage) {}

  read(key: string): string | null {
    try {
      return this.storage().getItem(key);
    } catch {
      return null;
    }
  }

  readJson(key: string): unknown {
    return parseJson(this.read(key));
  }

  /** Null removes the key. Answers whether the change was stored. */
  write(key: string, text: string | null): boolean {
    try {
      if (text === null) {
        this.storage().removeItem(key);
      } else {
        this.storage().setItem(key, text);
      }
      return true;
    } catch {
      return false;
    }
  }

  writeJson(key: string, value: unknown): boolean {
    return this.write(key, JSON.stringify(value));
  }
}

export const localStore = new ForgivingStorage(() => localStorage);
export const sessionStore = new ForgivingStorage(() => sessionStorage);
