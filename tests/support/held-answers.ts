import type { Page } from '@playwright/test';
import { isRecord, parseJson } from '#common/plain-values';

/** Hands the answer on, or this failure in its place when it is to be lost. */
type Deliver = (failure?: string) => void;

/** Stands between a page and its core, to keep an answer from the page. Set it up before the page loads. */
export async function holdAnswers(page: Page) {
  let wanted: { channel: string; requestId?: unknown; arrive: (deliver: Deliver) => void } | undefined;
  const read = (message: string | Buffer) => {
    const value = parseJson(String(message));
    return isRecord(value) ? value : {};
  };

  await page.routeWebSocket(/./, (pageSide) => {
    const core = pageSide.connectToServer();
    pageSide.onMessage((message) => {
      const { channel, id } = read(message);
      if (wanted && channel === wanted.channel) {
        wanted.requestId ??= id;
      }
      core.send(message);
    });
    core.onMessage((message) => {
      const { type, id } = read(message);
      if (wanted && (type === 'reply' || type === 'reply-end') && id === wanted.requestId) {
        wanted.arrive((failure) =>
          pageSide.send(failure ? JSON.stringify({ type: 'reply', id, reply: { ok: false, failure } }) : message),
        );
        wanted = undefined;
      } else {
        pageSide.send(message);
      }
    });
  });

  /** Settles once the core has answered the channel's next request, with the function that hands that answer on. */
  return (channel: string) => new Promise<Deliver>((arrive) => (wanted = { channel, arrive }));
}

/** Answers a function from whose call on each answer of the core reaches the page late, by a time of its own. */
export async function delayAnswers(page: Page, nextDelay: () => number) {
  let isLate = false;
  await page.routeWebSocket(/./, (pageSide) => {
    const core = pageSide.connectToServer();
    core.onMessage((message) => {
      if (isLate) {
        setTimeout(() => pageSide.send(message), nextDelay());
      } else {
        pageSide.send(message);
      }
    });
  });
  return () => void (isLate = true);
}
