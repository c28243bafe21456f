import { createHmac } from 'node:crypto';
import { once } from 'node:events';
import http from 'node:http';
import { text } from 'node:stream/consumers';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { AnswerInParts } from '#common/bridge/answer-in-parts';
import type { LocalEvent } from '#common/network/local-event';
import { freePort } from '#tests/support/network';
import { IN_PARTS_HEADER } from './hub-protocol.ts';
import { LocalHubClient } from './local-hub-client.ts';
import { RecentIds } from './recent-ids.ts';

const HEALTH = {
  ok: true,
  role: 'HUB',
  shopId: 'shop',
  deviceId: 'main',
  protocolVersion: 3,
  businessDomains: ['products', 'masters', 'suppliers', 'purchases'],
};

const KEY = 'key';
const SIGNATURE = 'x-ormida-answer-signature';

// A bare server plays a Main / Host that is old, slow or broken, or a program without the connection key.
let peer: http.Server;
let client: LocalHubClient;
let heard: LocalEvent[];

beforeEach(async () => {
  const hubPort = await freePort();
  peer = http.createServer();
  await once(peer.listen(hubPort, '127.0.0.1'), 'listening');
  heard = [];
  client = new LocalHubClient(
    {
      operationMode: 'MULTI_TERMINAL',
      terminalRole: 'GENERAL',
      hubHost: '127.0.0.1',
      hubPort,
      hubAuthSecret: KEY,
      hubDeviceId: null,
      shopId: 'shop',
      deviceId: 'counter',
    },
    (event) => heard.push(event),
  );
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});

afterEach(() => {
  client.stop();
  peer.close().closeAllConnections();
  vi.useRealTimers();
});

async function nextRequest(): Promise<http.ServerResponse> {
  const [, response] = await once(peer, 'request');
  return response;
}

/** Signs without the product's code, so that a change of the wire format fails here. */
function signatureOf({ req }: http.ServerResponse, status: number, body = '', key = KEY): string {
  return createHmac('sha256', key).update(`ANSWER\n${req.headers['x-ormida-nonce']}\n${status}\n${body}`).digest('hex');
}

function answer(response: http.ServerResponse, status: number, body?: object, key?: string): void {
  const json = JSON.stringify(body);
  response.writeHead(status, { [SIGNATURE]: signatureOf(response, status, json, key) }).end(json);
}

function answerNext(status: number, body?: object): void {
  void nextRequest().then((response) => answer(response, status, body));
}

async function nextStream(): Promise<http.ServerResponse> {
  const response = await nextRequest();
  response.writeHead(200, { [SIGNATURE]: signatureOf(response, 200) }).write(': connected\n\n');
  return response;
}

/** Waits without moving the clock. */
async function until(isDone: () => unknown): Promise<void> {
  while (!isDone()) {
    await nextTurn();
  }
}

const ask = () => client.post('pos', 'cash-status', {});

it('sends nothing but a question to a Main / Host that has not proved itself', async () => {
  const received: unknown[] = [];
  peer.on('request', async (request, response) => {
    received.push([request.url, await text(request)]);
    response.end('{"ok":true}');
  });
  const signIn = client.post('employees', 'verify-pin', { employeeId: 'cashier', pin: '1234' });
  await expect(signIn).rejects.toThrow('older LAN API');
  expect(received).toEqual([['/local/health', '']]);
});

describe('requests', () => {
  beforeEach(async () => {
    client.start();
    await nextStream();
    await until(() => client.status() === 'CONNECTED');
  });

  it.each([
    [401, { code: 'INVALID_SIGNATURE', message: 'No.' }, 'Main / Host connection key does not match.'],
    [401, { error: 'AUTH_EXPIRED' }, "The computers' clocks differ."],
    [404, { error: 'NOT_FOUND' }, 'This LAN operation is not supported by Main / Host.'],
    [409, { code: 'CONFLICT', message: 'Changed elsewhere.' }, 'Changed elsewhere.'],
    [403, undefined, 'Main / Host rejected the request.'],
    [502, undefined, 'Main / Host request failed (502).'],
  ])('words a %i answer of %j', async (status, body, sentence) => {
    answerNext(status, body);
    await expect(ask()).rejects.toThrow(sentence);
  });

  it.each([
    [{ shopId: 'other' }, 'health check failed for this shop'],
    [{ protocolVersion: 2 }, 'older LAN API'],
    [{ businessDomains: ['products'] }, 'older LAN API'],
  ])('refuses a Main / Host that reports %j', async (fields, sentence) => {
    answerNext(200, { ...HEALTH, ...fields });
    await expect(client.testConnection()).rejects.toThrow(sentence);
  });

  it.each<[string, (response: http.ServerResponse) => void]>([
    ['no signature', (response) => response.end('{"saleId":"forged"}')],
    ['the signature of another key', (response) => answer(response, 200, { saleId: 'forged' }, 'guessed')],
    ['the signature of another status', (response) => response.setHeader(SIGNATURE, signatureOf(response, 202)).end()],
    ['parts that nothing proves', (response) => response.setHeader(IN_PARTS_HEADER, '1').end('[]')],
  ])('takes no answer with %s', async (_, respond) => {
    void nextRequest().then(respond);
    const taken = ask().then((value: unknown) => (value instanceof AnswerInParts ? value.read() : value));
    await expect(taken).rejects.toThrow('older LAN API');
  });

  it('keeps one connection for many requests', async () => {
    const connected = vi.fn();
    peer.on('connection', connected).on('request', (_request, response) => answer(response, 200));
    expect([await ask(), await ask(), await ask()]).toEqual([null, null, null]);
    expect(connected).toHaveBeenCalledOnce();
  });

  it('passes a long answer on while it arrives, and fails it when the rest never does', async () => {
    const asked = client.post('inventory', 'stock-summary', {});
    const response = await nextRequest();
    response.writeHead(200, { [IN_PARTS_HEADER]: '1' }).write('[\n1,2\n');
    const parts = await asked;
    response.destroy();
    await expect(parts instanceof AnswerInParts && parts.read()).rejects.toThrow('Cannot reach Main / Host.');
  });

  it('waits for a long answer while more of it arrives, and no longer', async () => {
    const asked = client.post('inventory', 'stock-summary', {});
    const response = await nextRequest();
    response.writeHead(200, { [IN_PARTS_HEADER]: '1' }).write('part');
    const answer = await asked;
    const parts = answer instanceof AnswerInParts ? answer.parts[Symbol.asyncIterator]() : undefined;
    for (let seconds = 0; seconds < 100; seconds += 20) {
      expect(String((await parts?.next())?.value)).toBe('part');
      vi.advanceTimersByTime(20_000);
      response.write('part');
    }
    await parts?.next();
    vi.advanceTimersByTime(30_000);
    await expect(parts?.next()).rejects.toThrow('Main / Host request timed out.');
  });

  it('has the screens read again when an answer was lost but the stream holds', async () => {
    void nextRequest().then((response) => response.destroy());
    await expect(ask()).rejects.toThrow('Cannot reach Main / Host.');
    answerNext(200, HEALTH);
    vi.advanceTimersToNextTimer();
    await until(() => heard.length === 2);
    expect(heard[1]).toMatchObject({ eventType: 'HUB_RECONNECTED' });
  });

  it('warns that a save may have completed when its answer is cut off, late or overtaken by a stop', async () => {
    const interruptions: [(response: http.ServerResponse) => void, RegExp][] = [
      [(response) => response.destroy(), /^Cannot reach Main \/ Host\..*may already have completed\.$/],
      [() => vi.advanceTimersByTime(30_000), /^Main \/ Host request timed out\./],
      [() => client.stop(), /^Computer mode changed during the request\./],
    ];
    for (const [interrupt, sentence] of interruptions) {
      void nextRequest().then((response) => response.write('{', () => setImmediate(interrupt, response)));
      await expect(ask()).rejects.toThrow(sentence);
    }
    await expect(ask()).rejects.toThrow('Computer mode changed. Reopen this screen before continuing.');
  });
});

describe('the event stream', () => {
  const frame = (stream: http.ServerResponse, eventId: string, { shopId = 'shop', key = KEY } = {}) => {
    const event = {
      eventId,
      eventType: 'DEMO',
      shopId,
      sourceDeviceId: 'main',
      entityType: 'DEMO',
      entityId: '₹',
      version: 1,
      sequence: 1,
      occurredAt: 1,
      payload: {},
    };
    const json = JSON.stringify(event);
    return `id: ${eventId}\nsignature: ${signatureOf(stream, 200, json, key)}\ndata: ${json}\n\n`;
  };

  it("stays open, and passes each of the shop's events on once however it is cut up", async () => {
    client.start();
    const stream = await nextStream();
    await until(() => client.status() === 'CONNECTED');
    vi.advanceTimersByTime(3_600_000);

    const frames = [
      frame(stream, 'a'),
      frame(stream, 'a'),
      frame(stream, 'b', { shopId: 'other' }),
      frame(stream, 'forged', { key: 'guessed' }),
      frame(stream, 'c'),
    ];
    for (const byte of Buffer.from(frames.join(''))) {
      stream.write(Buffer.of(byte));
      await nextTurn();
    }
    await until(() => heard.at(-1)?.eventId === 'c');
    expect(heard).toMatchObject([{ eventType: 'HUB_RECONNECTED' }, { eventId: 'a', entityId: '₹' }, { eventId: 'c' }]);
  });

  it('is left open at no Main / Host that does not sign it', async () => {
    client.start();
    const stream = await nextRequest();
    stream.writeHead(200).write(': connected\n\n');
    await once(stream, 'close');
    expect(client.connectionError()).toContain('older LAN API');
  });

  it('comes back after growing delays, which start again after a success', async () => {
    const timers = vi.spyOn(globalThis, 'setTimeout');
    const delayAfter = async (error: string) => {
      await until(() => client.connectionError()?.startsWith(error));
      const delay = timers.mock.lastCall?.[1];
      expect(client.status()).toBe('RECONNECTING');
      vi.advanceTimersToNextTimer();
      return delay;
    };
    client.start();
    await nextRequest();
    vi.advanceTimersByTime(10_000);
    const delays = [await delayAfter('Main / Host connection timed out.')];
    for (const message of ['One', 'Two', 'Three', 'Four', 'Five', 'Six']) {
      answerNext(503, { message });
      delays.push(await delayAfter(message));
    }
    (await nextStream()).end();
    delays.push(await delayAfter('Main / Host connection closed. Reconnecting...'));
    timers.mockRestore();

    expect(delays).toEqual([1000, 2000, 4000, 8000, 16_000, 30_000, 30_000, 1000]);
    expect(heard).toMatchObject([{ eventType: 'HUB_RECONNECTED' }]);
  });
});

it('forgets the oldest event id beyond 5000', () => {
  const ids = new RecentIds();
  for (let id = 0; id <= 5000; id++) {
    ids.remember(String(id));
  }
  expect([ids.remember('1'), ids.remember('0')]).toEqual([false, true]);
});
