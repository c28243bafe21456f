import type { ToMain } from './main-process-protocol.ts';

type Listener = (event: object, ...args: unknown[]) => void;

/**
 * What a preload script gets as "electron", and in `exposed` what it gives the page. This also runs as text in the
 * page, so it uses nothing from outside itself.
 */
export function createRenderer(askMain: (message: ToMain) => Promise<unknown>) {
  const exposed: Record<string, unknown> = {};
  const listeners = new Map<string, Set<Listener>>();

  /** The context bridge copies every value that passes, and of a failure only its text. */
  function acrossTheBridge(value: unknown): unknown {
    if (typeof value === 'function') {
      return (...args: unknown[]) => acrossTheBridge(value(...args.map(acrossTheBridge)));
    }
    if (value instanceof Promise) {
      return value.then(acrossTheBridge, (failure: Error) => {
        throw new Error(failure.message);
      });
    }
    if (Array.isArray(value)) {
      return value.map(acrossTheBridge);
    }
    if (value && typeof value === 'object' && Object.getPrototypeOf(value) === Object.prototype) {
      return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, acrossTheBridge(member)]));
    }
    return structuredClone(value);
  }

  const ipcRenderer = {
    async invoke(channel: string, ...args: unknown[]): Promise<unknown> {
      const message = structuredClone({ type: 'invoke' as const, channel, args });
      try {
        return await askMain(message);
      } catch (failure) {
        throw new Error(`Error invoking remote method '${channel}': ${failure}`, { cause: failure });
      }
    },
    send: (channel: string, ...args: unknown[]) => void askMain(structuredClone({ type: 'send', channel, args })),
    on: (channel: string, listener: Listener) =>
      listeners.set(channel, (listeners.get(channel) ?? new Set()).add(listener)),
    off: (channel: string, listener: Listener) => listeners.get(channel)?.delete(listener),
  };
  const contextBridge = {
    exposeInMainWorld(name: string, api: unknown) {
      exposed[name] = acrossTheBridge(api);
    },
  };

  return {
    electron: { ipcRenderer, contextBridge },
    exposed,
    receive(channel: string, args: unknown[]) {
      listeners.get(channel)?.forEach((listener) => listener({}, ...args));
    },
  };
}
