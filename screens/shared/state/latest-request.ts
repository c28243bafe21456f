import { signal } from '@angular/core';

/** A request of which only the newest counts: the answer or failure of one that was overtaken is dropped. */
export class LatestRequest {
  private readonly waiting = signal(false);
  private newest = 0;

  readonly pending = this.waiting.asReadonly();

  async run<Answer>(
    request: () => Promise<Answer>,
    onAnswer: (answer: Answer) => void,
    onFailure: (failure: unknown) => void,
  ): Promise<void> {
    const ticket = ++this.newest;
    this.waiting.set(true);
    try {
      const answer = await request();
      if (ticket === this.newest) {
        onAnswer(answer);
      }
    } catch (failure) {
      if (ticket === this.newest) {
        onFailure(failure);
      }
    } finally {
      if (ticket === this.newest) {
        this.waiting.set(false);
      }
    }
  }

  /** Drops the answer that is still on its way. */
  cancel(): void {
    this.newest++;
    this.waiting.set(false);
  }
}
