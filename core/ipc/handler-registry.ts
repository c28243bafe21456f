import { AnswerInParts } from '#common/bridge/answer-in-parts';
import { type DesktopApi, type GroupName, IPC_CHANNELS } from '#common/bridge/channels';
import { LONG_REQUEST_CHANNEL, type LongTexts, TEXT_PART_CHANNEL, withLongTexts } from '#common/bridge/long-texts';
import type { Reply } from '#common/bridge/transport';
import { transportFailureText } from '#common/failure-text';
import { listOrEmpty } from '#common/plain-values';
import type { PageWindow } from '#core/platform/desktop-shell';
import { singleInstance } from '#core/platform/single-instance';
import { asText } from './argument-checks.ts';
import { ArrivingTexts } from './arriving-texts.ts';

/** Its photos are put back into their places by the thread that reads them. */
const KEEPS_TEXTS_APART = IPC_CHANNELS.aiPurchase.extract;

interface RequestContext {
  /** The window that asked. */
  sender: PageWindow;
  /** Those that are still to be put into the places of their ids. */
  longTexts: LongTexts;
}

/** One handler for each member of a group. The argument types are what the screens send: check before trusting. */
export type Handlers<Api> = {
  [Member in keyof Api]: Api[Member] extends (...args: infer Args) => infer Answer
    ? (this: RequestContext, ...args: Args) => Answer | Promise<Answer | AnswerInParts<Answer>>
    : never;
};

/** The one entrance through which every host hands the core a page's messages. */
export class HandlerRegistry {
  private readonly handlers = new Map<string, unknown>();
  private readonly receivers = new Map<string, (message: never) => void>();
  private readonly arrivingTexts = new ArrivingTexts();

  constructor() {
    this.handlers.set(TEXT_PART_CHANNEL, (id: unknown, part: unknown) => this.arrivingTexts.add(id, part));
  }

  static getInstance(): HandlerRegistry {
    return singleInstance(HandlerRegistry);
  }

  /** Replaces whatever was registered for the group before. */
  handleGroup<Group extends GroupName>(group: Group, handlers: Handlers<DesktopApi[Group]>): void {
    for (const [member, channel] of Object.entries<string>(IPC_CHANNELS[group])) {
      this.handlers.set(channel, Reflect.get(handlers, member));
    }
  }

  /** For a one-way channel. The receiver must not raise: nobody waits for it. */
  listen(channel: string, receiver: (message: never) => void): void {
    this.receivers.set(channel, receiver);
  }

  async answer(
    channel: string,
    args: unknown[],
    sender: PageWindow,
    textIds: unknown[] = [],
  ): Promise<Reply | AnswerInParts> {
    if (channel === LONG_REQUEST_CHANNEL) {
      const [ids, ownChannel, ...ownArgs] = args;
      return this.answer(asText(ownChannel), ownArgs, sender, listOrEmpty(ids));
    }
    try {
      const handler = this.handlers.get(channel);
      if (typeof handler !== 'function') {
        throw new Error(`No handler registered for '${channel}'`);
      }
      const longTexts = this.arrivingTexts.take(textIds.map(asText));
      const isReady = longTexts.size === 0 || channel === KEEPS_TEXTS_APART;
      const wholeArgs = isReady ? args : args.map((argument) => withLongTexts(argument, longTexts));
      const value: unknown = await Reflect.apply(handler, { sender, longTexts }, wholeArgs);
      return value instanceof AnswerInParts ? value : { ok: true, value };
    } catch (failure) {
      return { ok: false, failure: transportFailureText(channel, failure) };
    }
  }

  receive(channel: string, message: unknown): void {
    const receiver = this.receivers.get(channel);
    if (receiver) {
      Reflect.apply(receiver, undefined, [message]);
    }
  }
}
