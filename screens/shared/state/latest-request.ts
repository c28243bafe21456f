import { signal } from '@angular/core';

/** A request of which only the newest counts: the answer or failure of one that was overtaken is dropped. */
export class LatestRequest {
  private readonly waiting = signal(false);
  private readonly unanswered = signal(false);
  private newest = 0;
  private stopWaiting: () => void = () => undefined;

  readonly pending = this.waiting.asReadonly();
  /** Whether the last one failed, so that an empty list means nothing. */
  readonly failed = this.unanswered.asReadonly();

  async run<Answer>(
    request: () => Promise<Answer>,
    onAnswer: (answer: Answer) => void,
    onFailure: (failure: unknown) => void,
  ): Promise<void> {
    const { promise: cancelled, resolve } = Promise.withResolvers<void>();
    this.stopWaiting = resolve;
    await Promise.race([this.settle(request, onAnswer, onFailure), cancelled]);
  }

  /** Drops the answer that is still on its way. Nobody waits for it any longer. */
  cancel(): void {
    this.newest++;
    this.waiting.set(false);
    this.stopWaiting();
  }

  private async settle<Answer>(
    request: () => Promise<Answer>,
    onAnswer: (answer: Answer) => void,
    onFailure: (failure: unknown) => void,
  ): Promise<void> {
    const ticket = ++this.newest;
    this.waiting.set(true);
    try {
      const answer = await request();
      if (ticket === this.newest) {
        this.unanswered.set(false);
        onAnswer(answer);
      }
    } catch (failure) {
      if (ticket === this.newest) {
        this.unanswered.set(true);
        onFailure(failure);
      }
    } finally {
      if (ticket === this.newest) {
        this.waiting.set(false);
      }
    }
  }
}
