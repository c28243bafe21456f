/*
 * Builds the bridge that the page calls and exposes it there as globals. A request goes to the
 * main process and comes back either as the reply itself or as an answerId, whose parts are then
 * fetched one after another and put together here. Messages get no reply, and pushes reach a
 * subscriber until it calls the function it was given.
 */
import { contextBridge, ipcRenderer, type IpcRendererEvent } from 'electron';
import { PartsReader } from '#common/bridge/answer-in-parts';
import type { Pushes } from '#common/bridge/channels';
import { createDesktopBridge, pageGlobals } from '#common/bridge/desktop-bridge';
import { overTheWire, type Reply } from '#common/bridge/transport';
import { MESSAGE_CHANNEL, PART_CHANNEL, type PartReply, type PartsFollow, REQUEST_CHANNEL } from './bridge-channels.ts';

async function fetchParts({ answerId }: PartsFollow): Promise<Reply> {
  const reader = new PartsReader();
  const nextPart = (): Promise<PartReply> => ipcRenderer.invoke(PART_CHANNEL, answerId);
  let reply = await nextPart();
  // A failed part ends the loop and becomes the whole reply, while an ok reply without a part
  // marks the end.
  while (reply.ok && reply.part) {
    // Asked for first, so that it travels while this one is parsed.
    const next = nextPart();
    reader.add(reply.part);
    reply = await next;
  }
  return reply.ok ? { ok: true, value: reader.finish() } : reply;
}

const bridge = createDesktopBridge({
  async request(channel, args) {
    const reply: Reply | PartsFollow = await ipcRenderer.invoke(REQUEST_CHANNEL, channel, args.map(overTheWire));
    return 'answerId' in reply ? fetchParts(reply) : reply;
  },
  send: (channel, message) => ipcRenderer.send(MESSAGE_CHANNEL, channel, overTheWire(message)),
  subscribe(channel, receiver) {
    const listener = (_event: IpcRendererEvent, value: Pushes[typeof channel]) => receiver(value);
    ipcRenderer.on(channel, listener);
    return () => void ipcRenderer.off(channel, listener);
  },
});

for (const [name, value] of Object.entries(pageGlobals(bridge))) {
  contextBridge.exposeInMainWorld(name, value);
}
