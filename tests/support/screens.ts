// Vitest does not run the Angular build, so injectable classes are compiled when they are first used.
import '@angular/compiler';
import { Injector, type Provider, ɵINJECTOR_SCOPE } from '@angular/core';
import { onTestFinished, vi } from 'vitest';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';

function memoryStorage(): Pick<Storage, 'getItem' | 'setItem' | 'removeItem'> {
  const texts = new Map<string, string>();
  return {
    getItem: (key) => texts.get(key) ?? null,
    setItem: (key, text) => void texts.set(key, text),
    removeItem: (key) => void texts.delete(key),
  };
}

/** Starts the services of the page again, as a reload of the window does: only the storage survives. */
export function reloadWindow(providers: Provider[] = []): Injector {
  const injector = Injector.create({ providers: [{ provide: ɵINJECTOR_SCOPE, useValue: 'root' }, ...providers] });
  onTestFinished(() => injector.destroy());
  return injector;
}

/**
 * A window without a browser, for the test of a store: empty storage, the given bridge and an injector that makes the
 * root services and the listed ones. Import this file before any screen file.
 */
export function openWindow(bridge: DesktopBridge | undefined, providers: Provider[] = []): Injector {
  vi.stubGlobal('ormidaDesktop', bridge);
  vi.stubGlobal('localStorage', memoryStorage());
  vi.stubGlobal('sessionStorage', memoryStorage());
  onTestFinished(() => void vi.unstubAllGlobals());
  return reloadWindow(providers);
}

/** The read, but someone else makes a change before its first answer arrives. */
export function overtaken<Parameters extends unknown[], Answer>(
  read: (...parameters: Parameters) => Promise<Answer>,
  change: () => Promise<unknown>,
) {
  return vi.fn(read).mockImplementationOnce(async (...parameters) => {
    const answer = await read(...parameters);
    await change();
    return answer;
  });
}
