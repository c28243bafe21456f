import type { Reply } from '#common/bridge/transport';
import type { FileDialogOptions } from '#core/platform/platform';

export const LOOPBACK = '127.0.0.1';
export const SOCKET_PATH = '/host/socket';
export const PAGE_SCRIPT_PATH = '/host/page.js';
/** The session storage key that names the run of the core to which the rest of that storage belongs. */
export const RUN_KEY = 'ormida.host.run';

/**
 * A page is let in for the first half of the start's token, and knows the core by the second. Whoever takes the port
 * after the core has ended is told only the first by a page that is still open.
 */
export function halvesOf(token: string): { pass: string; countersign: string } {
  const middle = Math.ceil(token.length / 2);
  return { pass: token.slice(0, middle), countersign: token.slice(middle) };
}

export type ChooserKind = 'file' | 'save' | 'folder';

export interface ChooserView {
  kind: ChooserKind;
  options: FileDialogOptions;
  folder: string;
  parentFolder: string | null;
  entries: { name: string; path: string; isFolder: boolean }[];
  /** What stands in the name field. */
  name: string;
  problem: string | null;
  /** Set while the user is asked whether to replace the named file. */
  asksToReplace: boolean;
}

export type ChooserAction =
  { action: 'cancel' } | { action: 'open'; folder: string; name: string } | { action: 'choose'; name: string };

export type PageMessage =
  | { type: 'request'; id: number; channel: string; args: unknown[] }
  | { type: 'send'; channel: string; message?: unknown }
  | { type: 'focused' }
  | { type: 'chooser'; step: ChooserAction };

export type HostMessage =
  /** Comes first, and proves that the core sends it. */
  | { type: 'hello'; runId: string; countersign: string }
  | { type: 'reply'; id: number; reply: Reply }
  /** Follows the last part of a long answer. */
  | { type: 'reply-end'; id: number }
  | { type: 'push'; channel: string; value: unknown }
  | { type: 'chooser'; view: ChooserView | null }
  | { type: 'relaunching' };

/** A part of a long answer is the one message that is not JSON. It is text, which a page takes in faster than bytes. */
export function partMessage(id: number, text: string): string {
  return `${id} ${text}`;
}

export function readPartMessage(message: string): { id: number; text: string } | undefined {
  const [head] = /^\d+ /.exec(message) ?? [];
  return head ? { id: Number(head), text: message.slice(head.length) } : undefined;
}
