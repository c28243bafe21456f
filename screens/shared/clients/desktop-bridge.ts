import type { OkEnvelope } from '#common/bridge/ok-envelope';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';

/** What the host places into the page before the screens start. */
interface PageGlobals {
  ormidaDesktop?: DesktopBridge;
  barcodeCenter?: DesktopBridge['barcodeCenter'];
}

export const pageGlobals: typeof globalThis & PageGlobals = globalThis;

/** Undefined in a page that runs without the desktop core. */
export function desktopBridge(): DesktopBridge | undefined {
  return pageGlobals.ormidaDesktop;
}

/** One group of the bridge. Without the desktop core it fails with the given sentence. */
export function requireGroup<Group extends keyof DesktopBridge>(
  group: Group,
  missingMessage: string,
): DesktopBridge[Group] {
  const api = desktopBridge()?.[group];
  if (!api) {
    throw new Error(missingMessage);
  }
  return api;
}

/** The data of an `ok` answer; a refusal is raised with its own message, or with the fallback when it has none. */
export function okData<Data>(answer: OkEnvelope<Data>, fallback: string): Data {
  if (!answer.ok) {
    throw new Error(answer.error.message || fallback);
  }
  return answer.data;
}
