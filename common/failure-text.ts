const TRANSPORT_PREFIX = /^Error invoking remote method '[^']*':\s*(?:\w*Error:\s*)*/;

/** An error's message, or the text form of anything else that was thrown; the fallback when that is empty. */
export function messageOf(failure: unknown, fallback = ''): string {
  const message = failure instanceof Error ? failure.message : String(failure ?? '');
  return message || fallback;
}

/** The text with which a request is rejected in the page, the same on every transport. */
export function transportFailureText(channel: string, failure: unknown): string {
  return `Error invoking remote method '${channel}': ${String(failure)}`;
}

export function withoutTransportPrefix(text: string): string {
  return text.replace(TRANSPORT_PREFIX, '').trim();
}
