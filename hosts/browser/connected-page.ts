import { AsyncLocalStorage } from 'node:async_hooks';
import { StringDecoder } from 'node:string_decoder';
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { WebSocket } from 'ws';
import { z } from 'zod';
import { AnswerInParts } from '#common/bridge/answer-in-parts';
import type { PushChannel, Pushes } from '#common/bridge/channels';
import { transportFailureText } from '#common/failure-text';
import { parseJson } from '#common/plain-values';
import { HandlerRegistry } from '#core/ipc/handler-registry';
import { log } from '#core/logging/log';
import type { PageWindow } from '#core/platform/desktop-shell';
import type { Dialogs, FileDialogOptions } from '#core/platform/platform';
import { FileChooser } from './file-chooser.ts';
import { type ChooserKind, type HostMessage, type PageMessage, partMessage } from './page-protocol.ts';

const pageMessageSchema: z.ZodType<PageMessage> = z.discriminatedUnion('type', [
  z.object({ type: z.literal('request'), id: z.number(), channel: z.string(), args: z.array(z.unknown()) }),
  z.object({ type: z.literal('send'), channel: z.string(), message: z.unknown().optional() }),
  z.object({ type: z.literal('focused') }),
  z.object({
    type: z.literal('chooser'),
    step: z.discriminatedUnion('action', [
      z.object({ action: z.literal('cancel') }),
      z.object({ action: z.literal('open'), folder: z.string(), name: z.string() }),
      z.object({ action: z.literal('choose'), name: z.string() }),
    ]),
  }),
]);

const askingPage = new AsyncLocalStorage<ConnectedPage>();

const dialogOfKind = (kind: ChooserKind) => async (options: FileDialogOptions) =>
  (await askingPage.getStore()?.showChooser(kind, options)) ?? null;

/** A dialog opens in the page whose request led to it. */
export const pageDialogs: Dialogs = {
  chooseFile: dialogOfKind('file'),
  chooseSaveFile: dialogOfKind('save'),
  chooseFolder: dialogOfKind('folder'),
};

/** The core's end of one page's socket. */
export class ConnectedPage implements PageWindow {
  private readonly socket: WebSocket;
  private readonly onFocus: () => void;
  private chooser: FileChooser | undefined;

  constructor(socket: WebSocket, onFocus: () => void) {
    this.socket = socket;
    this.onFocus = onFocus;
    socket.on('message', (data) => this.receive(String(data)));
    socket.on('close', () => this.chooser?.act({ action: 'cancel' }));
    socket.on('error', (failure) => log.warn('[Host] A page connection failed.', failure));
  }

  push<Channel extends PushChannel>(channel: Channel, value: Pushes[Channel]): void {
    this.post({ type: 'push', channel, value });
  }

  post(message: HostMessage): void {
    if (this.socket.readyState === this.socket.OPEN) {
      this.socket.send(JSON.stringify(message));
    }
  }

  /** A page shows one dialog at a time; a second one counts as cancelled. */
  async showChooser(kind: ChooserKind, options: FileDialogOptions): Promise<string | null> {
    if (this.chooser) {
      return null;
    }
    this.chooser = new FileChooser(kind, options, (view) => this.post({ type: 'chooser', view }));
    const chosen = await this.chooser.choose();
    this.chooser = undefined;
    return chosen;
  }

  private receive(text: string): void {
    const message = pageMessageSchema.safeParse(parseJson(text)).data;
    switch (message?.type) {
      case 'request':
        return void this.answer(message.id, message.channel, message.args);
      case 'send':
        return HandlerRegistry.getInstance().receive(message.channel, message.message);
      case 'focused':
        return this.onFocus();
      case 'chooser':
        return this.chooser?.act(message.step);
      default:
        log.warn('[Host] A malformed message from the page was ignored.');
    }
  }

  private async answer(id: number, channel: string, args: unknown[]): Promise<void> {
    const reply = await askingPage.run(this, () => HandlerRegistry.getInstance().answer(channel, args, this));
    if (!(reply instanceof AnswerInParts)) {
      return this.post({ type: 'reply', id, reply });
    }
    try {
      await this.replyInParts(id, reply);
    } catch (failure) {
      this.post({ type: 'reply', id, reply: { ok: false, failure: transportFailureText(channel, failure) } });
    }
  }

  /** A part leaves only when the one before it has, and other requests have had their turn. */
  private async replyInParts(id: number, answer: AnswerInParts): Promise<void> {
    const decoder = new StringDecoder();
    for await (const part of answer.parts) {
      if (this.socket.readyState !== this.socket.OPEN) {
        return;
      }
      await new Promise((resolve) => this.socket.send(partMessage(id, decoder.write(part)), resolve));
      await nextTurn();
    }
    this.post({ type: 'reply-end', id });
  }
}
