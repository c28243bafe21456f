import { AsyncLocalStorage } from 'node:async_hooks';
import type { WebSocket } from 'ws';
import { z } from 'zod';
import type { PushChannel, Pushes } from '#common/bridge/channels';
import { parseJson } from '#common/plain-values';
import { HandlerRegistry } from '#core/ipc/handler-registry';
import { log } from '#core/logging/log';
import type { PageWindow } from '#core/platform/desktop-shell';
import type { Dialogs, FileDialogOptions } from '#core/platform/platform';
import { FileChooser } from './file-chooser.ts';
import type { ChooserKind, HostMessage, PageMessage } from './page-protocol.ts';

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

const LONGEST_WHOLE_LIST = 2000;
const ENTRIES_IN_A_PART = 50;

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
    if (reply.ok && Array.isArray(reply.value) && reply.value.length > LONGEST_WHOLE_LIST) {
      await this.replyInParts(id, reply.value);
    } else {
      this.post({ type: 'reply', id, reply });
    }
  }

  /** As one text, a large shop's stock takes seconds to write. In parts, the page reads while the core still writes. */
  private async replyInParts(id: number, list: unknown[]): Promise<void> {
    for (
      let start = 0;
      start < list.length && this.socket.readyState === this.socket.OPEN;
      start += ENTRIES_IN_A_PART
    ) {
      const end = start + ENTRIES_IN_A_PART;
      const part: HostMessage = { type: 'reply-part', id, entries: list.slice(start, end), isLast: end >= list.length };
      await new Promise((resolve) => this.socket.send(JSON.stringify(part), resolve));
    }
  }
}
