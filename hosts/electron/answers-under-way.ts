import type { AnswerInParts } from '#common/bridge/answer-in-parts';
import { transportFailureText } from '#common/failure-text';
import type { PartReply } from './bridge-channels.ts';

/** The answers in parts that the page is fetching. It asks for one part after another, and so sets the pace. */
export class AnswersUnderWay {
  private readonly answers = new Map<number, { channel: string; parts: AsyncIterator<Uint8Array> }>();
  private lastId = 0;

  /** Answers the id under which the page fetches it. */
  add(channel: string, answer: AnswerInParts): number {
    this.answers.set(++this.lastId, { channel, parts: answer.parts[Symbol.asyncIterator]() });
    return this.lastId;
  }

  async nextPart(id: number): Promise<PartReply> {
    const answer = this.answers.get(id);
    try {
      if (!answer) {
        throw new Error('The answer is no longer there.');
      }
      const { done, value } = await answer.parts.next();
      if (done) {
        this.answers.delete(id);
      }
      return { ok: true, part: done ? null : value };
    } catch (failure) {
      this.answers.delete(id);
      return { ok: false, failure: transportFailureText(answer?.channel ?? '', failure) };
    }
  }

  /** For a page that has gone. */
  dropAll(): void {
    this.answers.forEach(({ parts }) => void parts.return?.());
    this.answers.clear();
  }
}
