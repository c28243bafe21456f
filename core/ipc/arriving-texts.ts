import { addPart, type LongTexts } from '#common/bridge/long-texts';
import { asText } from './argument-checks.ts';

const ABANDONED_MS = 60_000;

/** The long texts that travel ahead of their requests. */
export class ArrivingTexts {
  private readonly texts: LongTexts = new Map();
  private abandonment: NodeJS.Timeout | undefined;

  add(id: unknown, part: unknown): void {
    addPart(this.texts, asText(id), asText(part));
    // A page that goes away leaves its texts behind.
    clearTimeout(this.abandonment);
    this.abandonment = setTimeout(() => this.texts.clear(), ABANDONED_MS).unref();
  }

  take(ids: string[]): LongTexts {
    const taken: LongTexts = new Map();
    for (const id of ids) {
      const parts = this.texts.get(id);
      if (!parts) {
        throw new Error('The request did not arrive whole. Try again.');
      }
      taken.set(id, parts);
      this.texts.delete(id);
    }
    return taken;
  }
}
