import { contextBridge, ipcRenderer, type IpcRendererEvent } from 'electron';
import type { Pushes } from '#common/bridge/channels';
import { createDesktopBridge, pageGlobals } from '#common/bridge/desktop-bridge';
import { overTheWire } from '#common/bridge/transport';
import { MESSAGE_CHANNEL, REQUEST_CHANNEL } from './bridge-channels.ts';

const bridge = createDesktopBridge({
  request: (channel, args) => ipcRenderer.invoke(REQUEST_CHANNEL, channel, args.map(overTheWire)),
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
