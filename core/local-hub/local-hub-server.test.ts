/*
 * Starts a real hub before each test and talks to it as another computer of the shop would, over
 * HTTP, raw sockets and the discovery search. A request is built and signed by hand in signed,
 * goes out through send, which also recomputes the answer's signature, and post joins the two for
 * the ordinary case. What the hub passes on is collected in published and onBusinessChange, both
 * emptied before each test. The port is read from status() whenever it is needed, since each start
 * lets the system pick one.
 */
import { createHmac, randomUUID } from 'node:crypto';
import { once } from 'node:events';
import net from 'node:net';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { LocalEvent } from '#common/network/local-event';
import { AccessControlRepository } from '#core/access-control/access-control-repository';
import { ErpUserControlSyncService } from '#core/erp-login/erp-user-control-sync-service';
import { EmployeeRepository } from '#core/employees/employee-repository';
import { aStockedProduct } from '#tests/support/catalogue';
import { misleadSearches, until } from '#tests/support/network';
import { databaseContent } from '#tests/support/refusals';
import { anExchange, aSale, rowOf } from '#tests/support/sales';
import { stripedPicture } from '#tests/support/receipts';
import { useShop } from '#tests/support/shop';
import { activeRole, hireEmployee } from '#tests/support/staff';
import { discoverLocalHub } from './hub-discovery.ts';
import { localHubFailure } from './hub-failure.ts';
import { LocalEventBus } from './local-event-bus.ts';
import { LocalHubServer } from './local-hub-server.ts';

useShop();

const SHOP_ID = randomUUID();
/**
 * Sixty-four characters that serve as the HMAC key just as they stand; neither side decodes the
 * hex.
 */
const KEY = 'ab'.repeat(32);
/**
 * The rupee sign takes three bytes in UTF-8, so a signature over wrongly encoded text would not
 * match. The tuple is spread into the arguments of signed and post.
 */
const CREATE_BRAND = ['masters/create', { input: { masterType: 'BRAND', name: 'Kanchi ₹' } }] as const;

const onBusinessChange = vi.fn();
let published: LocalEvent[];
let server: LocalHubServer;

beforeEach(async () => {
  const events = new LocalEventBus();
  published = [];
  // Subscribes before the hub exists, so nothing it publishes can be missed.
  events.subscribe((event) => published.push(event));
  // A reset also removes the throwing implementation that one of the tests installs, which
  // clearing the calls alone would leave in place.
  onBusinessChange.mockReset();
  server = new LocalHubServer(
    {
      operationMode: 'MULTI_TERMINAL',
      terminalRole: 'HUB',
      hubHost: '0.0.0.0',
      hubPort: 0,
      hubAuthSecret: KEY,
      hubDeviceId: 'main',
      shopId: SHOP_ID,
      deviceId: 'main',
    },
    { events, onBusinessChange },
  );
  // Resolves once the port listens, so status().port holds the real port by the time a test
  // begins.
  await server.start();
});

// A test may have stopped the hub already; a second stop returns at once.
afterEach(() => server.stop());

const hmac = (text: string, key = KEY) => createHmac('sha256', key).update(text).digest('hex');

/** Signs without the product's code, so that a change of the wire format fails here. */
function signed(
  action: string,
  content: unknown = {},
  { shopId = String(SHOP_ID), timestamp = Date.now(), key = KEY, withHead = false } = {},
) {
  const path = `/local/${action}`;
  // A string goes out untouched, which lets tests send broken JSON, a bare null or padded text
  // under a valid signature.
  const body = typeof content === 'string' ? content : JSON.stringify(content);
  const nonce = randomUUID();
  // The order of these lines is the wire format: shop, device, role, timestamp, nonce, method,
  // path, body. Swapping two of them on either side makes the hub refuse everything.
  const canonical = `${shopId}\ncounter\nGENERAL\n${timestamp}\n${nonce}\nPOST\n${path}\n${body}`;
  const headers: Record<string, string> = {
    'x-ormida-shop-id': shopId,
    'x-ormida-device-id': 'counter',
    'x-ormida-terminal-role': 'GENERAL',
    'x-ormida-timestamp': String(timestamp),
    'x-ormida-nonce': nonce,
    'x-ormida-signature': hmac(canonical, key),
  };
  if (withHead) {
    // Cuts off the body and the line break before it. With the body {} that is three characters,
    // and the head then ends with the path.
    const head = canonical.slice(0, -body.length - 1);
    headers['x-ormida-head-signature'] = hmac(head, key);
  }
  return { path, body, headers };
}

async function send({ path, body, headers }: ReturnType<typeof signed>) {
  const answer = await fetch(`http://127.0.0.1:${server.status().port}${path}`, { method: 'POST', body, headers });
  const text = await answer.text();
  // The nonce ties an answer to its own request, and the status is covered too, so neither can be
  // swapped without breaking the signature.
  const vouchedFor = `ANSWER\n${headers['x-ormida-nonce']}\n${answer.status}\n${text}`;
  const signature = answer.headers.get('x-ormida-answer-signature');
  // Always compared under KEY, even if the request was signed with another key. The text has to be
  // JSON, for refusals as well.
  return {
    status: answer.status,
    challenge: answer.headers.get('www-authenticate'),
    signature,
    isSigned: signature === hmac(vouchedFor),
    body: JSON.parse(text),
  };
}

const post = (action: string, content?: unknown) => send(signed(action, content));

describe('verification', () => {
  it('refuses bad requests with their codes, changes nothing and goes on serving', async () => {
    // Most rows below alter this one request. Its nonce stays unused, because the hub takes a
    // nonce only after a signature has matched.
    const good = signed(...CREATE_BRAND);
    const before = databaseContent();
    // The rows follow the order of the hub's checks. Sixty-four é are 64 characters but 128 bytes,
    // so lengths must be compared in bytes or timingSafeEqual would throw. The foreign shop with
    // timestamp 1 shows that the shop is checked before the clock. The body of 1,048,577 bytes is
    // one over the limit for a caller without a signed head. From the broken JSON on, the
    // signature is valid and the content is at fault.
    const refusals: [ReturnType<typeof signed>, number, string][] = [
      [{ ...good, headers: {} }, 401, 'UNAUTHENTICATED'],
      [{ ...good, body: good.body.replace('K', 'k') }, 401, 'INVALID_SIGNATURE'],
      [{ ...good, path: '/local/suppliers/create' }, 401, 'INVALID_SIGNATURE'],
      [{ ...good, headers: { ...good.headers, 'x-ormida-signature': 'é'.repeat(64) } }, 401, 'INVALID_SIGNATURE'],
      [signed(...CREATE_BRAND, { key: 'other' }), 401, 'INVALID_SIGNATURE'],
      [signed(...CREATE_BRAND, { key: 'other', withHead: true }), 401, 'INVALID_SIGNATURE'],
      [{ ...signed(...CREATE_BRAND, { withHead: true }), body: '{}' }, 401, 'INVALID_SIGNATURE'],
      [signed(...CREATE_BRAND, { timestamp: Date.now() - 121_000 }), 401, 'AUTH_EXPIRED'],
      [signed(...CREATE_BRAND, { shopId: 'other', timestamp: 1 }), 403, 'SHOP_MISMATCH'],
      [{ ...good, body: ' '.repeat(1_048_577) }, 413, 'PAYLOAD_TOO_LARGE'],
      [{ ...good, body: ' '.repeat(20_000_000) }, 413, 'PAYLOAD_TOO_LARGE'],
      [signed('masters/create', '{"input":'), 400, 'INVALID_JSON'],
      [signed('masters/create', []), 400, 'INVALID_INPUT'],
      [signed('sales/create-bill', 'null'), 400, 'INVALID_INPUT'],
      [signed('shop-profile/save', { input: { shopName: ' ' } }), 400, 'INVALID_INPUT'],
      [signed('masters/update', { id: 'a', input: {} }), 422, 'VALIDATION'],
      [signed('purchases/save', { input: { items: 'none' } }), 422, 'VALIDATION'],
      [signed('masters/constructor'), 404, 'NOT_FOUND'],
    ];
    for (const [request, status, code] of refusals) {
      // Only a 401 names the scheme to sign with; every other refusal must come without the
      // header.
      const challenge = status === 401 ? 'Ormida-HMAC realm="Local Hub"' : null;
      expect(await send(request)).toMatchObject({ status, challenge, body: { code } });
    }
    // An unknown domain gets the hub's plain 404 without a code, unlike the unknown operation of a
    // known domain above. Every plain object inherits a constructor, so a careless lookup by name
    // would find one.
    expect((await post('pos/constructor')).body).toEqual({ error: 'NOT_FOUND' });
    expect(databaseContent()).toEqual(before);
    expect(onBusinessChange).not.toHaveBeenCalled();

    // The untouched request still passes, which proves that none of the refusals used up its
    // nonce. The second sending is then a replay.
    expect(await send(good)).toMatchObject({ status: 200, body: { name: 'Kanchi ₹' } });
    expect(await send(good)).toMatchObject({ status: 401, body: { code: 'REPLAY_DETECTED' } });
  });

  it('signs its answers, but none to a stranger, who could try out keys on it', async () => {
    expect(await send(signed('health'))).toMatchObject({ status: 200, isSigned: true });
    // The caller has proven the key by the time the operation turns out to be unknown, so this
    // refusal is signed as well.
    expect(await send(signed('masters/constructor'))).toMatchObject({ status: 404, isSigned: true });
    expect(await send(signed('health', {}, { key: 'other' }))).toMatchObject({ status: 401, signature: null });
  });

  it('remembers a nonce for as long as a clock that runs ahead keeps its request valid', async () => {
    // Only Date is faked; the timers that the network code relies on keep running.
    vi.useFakeTimers({ toFake: ['Date'] });
    // A clock 100 seconds ahead is still inside the window of 120 seconds, and the request stays
    // valid until 220 seconds from now.
    const timestamp = Date.now() + 100_000;
    const request = signed('health', {}, { timestamp });
    expect((await send(request)).status).toBe(200);

    // The first delay is 130 seconds after the first use, when a nonce kept for just 120 seconds
    // from its arrival would be forgotten. At 120,000 the age equals the window and still passes
    // the clock check, so the nonce must stop it. One millisecond later the clock check refuses
    // first.
    for (const [delay, code] of [
      [30_000, 'REPLAY_DETECTED'],
      [120_000, 'REPLAY_DETECTED'],
      [120_001, 'AUTH_EXPIRED'],
    ] as const) {
      vi.setSystemTime(timestamp + delay);
      expect((await send(request)).body).toMatchObject({ code });
    }
  });

  // Both cases matter because the nonce is taken at different moments: before the body is read
  // with a signed head, after it without one.
  it.each([true, false])('takes a request once, also over a restart (signed head: %s)', async (withHead) => {
    const request = signed(...CREATE_BRAND, { withHead });
    expect((await send(request)).status).toBe(200);
    // Each start builds a new authenticator, so the nonce has to outlive the one that took it. The
    // second round shows that it is kept beyond the first restart too.
    for (let restart = 0; restart < 2; restart++) {
      await server.stop();
      await server.start();
      expect((await send(request)).body).toMatchObject({ code: 'REPLAY_DETECTED' });
    }
  });

  it('takes the largest logo from a caller whose head is signed', async () => {
    const picture = Buffer.from(stripedPicture(8, 8).split(',')[1] ?? '', 'base64');
    // Buffer.concat fills up with zeros to 2 MiB behind the picture's own bytes. As base64 that is
    // about 2.8 million characters, over the 1 MiB allowed without a signed head.
    const logoPath = `data:image/png;base64,${Buffer.concat([picture], 2 * 1024 * 1024).toString('base64')}`;
    const request = signed('shop-profile/save', { input: { shopName: 'Meena Silks', logoPath } }, { withHead: true });
    expect((await send(request)).status).toBe(200);
  });

  it.each([
    ['connections', 200, 0, 128],
    ['bytes', 30, 1_000_000, 8],
  ])('holds few %s for strangers, and not for long, while it serves a counter', async (_, count, bytes, most) => {
    // The intake creates its clock when the server starts to listen, so the timers are faked first
    // and the hub is then restarted to pick them up.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    await server.stop();
    await server.start();
    const strangers: net.Socket[] = [];
    while (strangers.length < count) {
      // The wrong key goes unnoticed at first: there is no head signature, and the whole one is
      // checked only after the full body, which never comes. Even 1,000,000 bytes stay short of
      // the announced 1,048,576.
      const { path, headers } = signed('health', {}, { key: 'guessed' });
      const lines = Object.entries({ ...headers, host: 'hub', 'content-length': 1_048_576 }).map((h) => h.join(': '));
      // The hub may reset these connections, and an error event without a listener would throw.
      const socket = net.connect(server.status().port, '127.0.0.1').on('error', () => {});
      // A socket that nobody reads does not reach its end, so without resume a dropped stranger
      // could go on counting as open.
      await once(socket.resume(), 'connect');
      socket.write(`POST ${path} HTTP/1.1\r\n${lines.join('\r\n')}\r\n\r\n${' '.repeat(bytes)}`);
      strangers.push(socket);
    }
    const stillOpen = () => strangers.filter((socket) => !socket.closed).length;

    await until('the strangers to be thinned out', () => stillOpen() <= most);
    // The signed head proves this caller before its body is read, so it is served while strangers
    // still hold connections.
    expect((await send(signed(...CREATE_BRAND, { withHead: true }))).status).toBe(200);
    expect(stillOpen()).toBeGreaterThan(0);
    // Eleven ticks of the intake's one-second clock, enough to drop every stranger that is left.
    vi.advanceTimersByTime(11_000);
    await until('the last stranger to be dropped', () => stillOpen() === 0);
  });

  it('accepts a body of exactly 1 MiB whose characters straddle its chunks', async () => {
    // 349,000 signs of three bytes and nine bytes of JSON around them make 1,047,009 bytes, and
    // 1,567 spaces fill up the rest. A chunk may end inside a sign, so the hub must join the
    // chunks before it decodes them.
    const content = JSON.stringify({ id: '₹'.repeat(349_000) });
    const body = content + ' '.repeat(1_048_576 - Buffer.byteLength(content));
    expect(await post('masters/get-by-id', body)).toMatchObject({ status: 200, body: null });
  });
});

// The kind of failure is read from the message text alone, so rewording an error can change the
// status that a caller sees. The last message fits none of the kinds and ends as a plain 500.
it.each([
  ['Purchase version conflict. A version is required.', 409, 'CONFLICT'],
  ['SQLITE_BUSY: database is locked', 503, 'DATABASE_BUSY'],
  ['FOREIGN KEY constraint failed', 422, 'MISSING_REFERENCE'],
  ['Bill was not found.', 422, 'MISSING_REFERENCE'],
  ['Supplier name is required.', 422, 'VALIDATION'],
  ['Mustard is out.', 500, 'HUB_ERROR'],
])('answers "%s" with %i', (message, status, code) => {
  expect(localHubFailure(new Error(message))).toMatchObject({ status, code });
});

describe('routed operations', () => {
  it('asks for a sync after catalogue writes alone, and answers although that fails', async () => {
    const { id } = aStockedProduct();
    // A second product with stock, so that the single batch in the answer proves the filter by
    // product.
    aStockedProduct();
    expect((await post('inventory/stock-batches', { productId: id })).body).toHaveLength(1);
    await post('shop-profile/save', { input: { shopName: 'Meena Silks' } });
    expect(onBusinessChange).not.toHaveBeenCalled();

    // The brand is already saved when this throws, so the caller must still get its 200.
    onBusinessChange.mockImplementation(() => {
      throw new Error('No sync.');
    });
    expect((await post(...CREATE_BRAND)).status).toBe(200);
    expect(onBusinessChange).toHaveBeenCalledOnce();
  });

  it('checks a PIN without changing who is signed in at the Main / Host', async () => {
    const access = AccessControlRepository.getInstance();
    const administrator = hireEmployee({ name: 'Meena', roleId: 'ROLE_ADMIN', pin: '2468' });
    // Signs a cashier in at the hub itself; the checks below must leave that session alone.
    EmployeeRepository.getInstance().verifyPin(hireEmployee().id, '1357');
    const check = (pin: string) => post('employees/verify-pin', { employeeId: administrator.id, pin });

    expect((await check('0000')).body).not.toHaveProperty('accessStore');
    // The answer carries an access store with the administrator active, meant for the caller; the
    // hub's own store keeps the cashier.
    expect((await check('2468')).body).toMatchObject({ accessStore: { activeUserId: administrator.accessUserId } });
    expect(activeRole()?.code).toBe('CASHIER');

    // Repeats the check with an ERP session at the hub, which must survive in the same way.
    access.setErpSession({ id: 'owner', name: 'Owner', roleCode: 'BILLING', roleName: 'Billing' }, []);
    const { activeUserId } = access.getStore();
    await check('2468');
    expect(access.getStore().activeUserId).toBe(activeUserId);

    // The employee and the PIN are still there, but the access user behind them is gone, so the
    // right PIN is refused too.
    access.deleteUser(administrator.accessUserId ?? '');
    expect((await check('2468')).body).toMatchObject({ message: 'Active user not found.' });
  });

  it('starts the login exchange after an employee is saved or deleted', async () => {
    // Spying on the prototype catches the call whichever instance makes it, and the real method
    // still runs.
    const exchange = vi.spyOn(ErpUserControlSyncService.prototype, 'sync');
    // A save without a name must not start an exchange, hence two calls for three posts.
    await post('employees/save', { value: { name: '' } });
    await post('employees/save', { value: { name: 'Asha', roleId: 'ROLE_CASHIER' } });
    expect(await post('employees/delete', { id: hireEmployee().id })).toMatchObject({ status: 200, body: null });
    expect(exchange.mock.calls).toEqual([['EMPLOYEE_CHANGE'], ['EMPLOYEE_CHANGE']]);
  });

  it("serves an exchange's receipt, and publishes its credit's events in the caller's name", async () => {
    const { exchangeId, creditNumber } = anExchange(aSale([rowOf(aStockedProduct().items.slice(0, 1))]).invoiceId);
    expect((await post('sales/get-exchange-receipt', { exchangeId })).body).toMatchObject({ lines: [{ quantity: 1 }] });
    await post('sales/reserve-exchange-credit', { creditNumber, reservationToken: 'tab' });
    expect((await post('sales/release-exchange-credit', { reservationToken: 'tab' })).body).toEqual({ released: true });

    const origin = { entityType: 'EXCHANGE_CREDIT', sourceDeviceId: 'counter' };
    // The array must match in length too, so a further event would fail here. The release is asked
    // for by its token alone, and its event has an empty entityId.
    expect(published).toMatchObject([
      { ...origin, entityId: exchangeId },
      { ...origin, entityId: '' },
    ]);
  });

  it("publishes a caller's own event once, and nobody else's", async () => {
    const event = {
      eventId: 'one',
      eventType: 'DEMO',
      shopId: SHOP_ID,
      sourceDeviceId: 'counter',
      entityType: 'DEMO',
      entityId: '',
      version: 1,
      sequence: 40,
      occurredAt: 1,
      payload: {},
    };
    expect(await post('events/publish', { ...event, sourceDeviceId: 'other' })).toMatchObject({
      status: 422,
      body: { message: 'INVALID_EVENT_IDENTITY' },
    });
    // A line break in the id could end its line in the event stream and start a forged one, so the
    // event is refused as malformed.
    expect((await post('events/publish', { ...event, eventId: 'one\ndata: forged' })).status).toBe(400);
    expect(await post('events/publish', event)).toMatchObject({ status: 202, body: { accepted: true } });
    // A repeat is no error: the answer merely says that it was not accepted, and nothing is
    // published again.
    expect((await post('events/publish', event)).body).toEqual({ accepted: false, eventId: 'one' });
    expect(published).toEqual([event]);
    // Every request here came from the same device, so it is listed once.
    expect((await post('terminals')).body).toMatchObject([{ deviceId: 'counter', terminalRole: 'GENERAL' }]);
  });
});

it('is found although a stranger answers the search too', async () => {
  const stranger = await misleadSearches(SHOP_ID, 5000);
  const tried: number[] = [];
  const { port } = server.status();
  const prove = async ({ hubPort }: { hubPort: number }) => {
    tried.push(hubPort);
    // Neither proof settles until both addresses have been tried, so the stranger is sure to take
    // part. The search must survive its failure and return the address that passes.
    await until('both to be tried', () => tried.length === 2);
    if (hubPort !== port) {
      throw new Error('Not this one.');
    }
    return hubPort;
  };
  expect(await discoverLocalHub(SHOP_ID, KEY, prove)).toBe(port);
  await stranger.release();
});

it('is discovered only with its shop and key, and only while it runs', async () => {
  // Accepts whatever address it is given, so a rejection here comes from the search itself and not
  // from the proof.
  const discover = (shopId: string, key: string) =>
    discoverLocalHub(shopId, key, (address) => Promise.resolve(address), 200);
  expect(await discover(SHOP_ID, KEY)).toEqual({ hubHost: '127.0.0.1', hubPort: server.status().port });
  await expect(discover(SHOP_ID, 'other')).rejects.toThrow('Main / Host was not discovered.');
  await expect(discover('other', KEY)).rejects.toThrow('Main / Host was not discovered.');
  await server.stop();
  await expect(discover(SHOP_ID, KEY)).rejects.toThrow('Main / Host was not discovered.');
});
