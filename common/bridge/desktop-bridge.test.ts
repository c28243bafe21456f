import { describe, expect, it, vi } from 'vitest';
import { transportFailureText } from '../failure-text.ts';
import { createDesktopBridge, type DesktopBridge, pageGlobals } from './desktop-bridge.ts';

/** A page whose every request is answered by `handler`. */
function pageOf(handler: () => unknown = () => null) {
  const requests: unknown[][] = [];
  const send = vi.fn();
  const bridge = createDesktopBridge({
    async request(channel, args) {
      requests.push([channel, ...args]);
      try {
        return { ok: true, value: handler() };
      } catch (failure) {
        return { ok: false, failure: transportFailureText(channel, failure) };
      }
    },
    send,
    subscribe: () => () => {},
  });
  return { bridge, requests, send };
}

function failingPage(failure: unknown) {
  return pageOf(() => {
    throw failure;
  });
}

describe('a failed request', () => {
  it.each([
    [new Error('Role not found.'), 'Role not found.', 'Role not found.'],
    [new TypeError('Not a role.'), 'Not a role.', 'Not a role.'],
    [new Error(''), 'Error', 'Error'],
    ['', 'The desktop operation failed.', "Error invoking remote method 'access-control:delete-role': "],
  ])('loses the transport prefix on the clean path: %s', async (failure, shown, logged) => {
    const { bridge, send } = failingPage(failure);

    await expect(bridge.accessControl.deleteRole('x')).rejects.toHaveProperty('message', shown);
    expect(send).toHaveBeenCalledExactlyOnceWith('runtime-log:write', {
      level: 'ERROR',
      source: 'RENDERER',
      module: 'Desktop IPC',
      message: `access-control:delete-role: ${logged}`,
      stack: expect.any(String),
    });
  });

  it.each<[string, (bridge: DesktopBridge) => Promise<unknown>, number]>([
    ['pos:cancel-sale', ({ pos }) => pos.cancelSale('x'), 1],
    ['runtime-log:list', ({ logs }) => logs.list(), 0],
  ])('keeps the prefix on %s', async (channel, call, logEntries) => {
    const { bridge, send } = failingPage(new Error('No.'));

    await expect(call(bridge)).rejects.toThrow(`Error invoking remote method '${channel}': Error: No.`);
    expect(send).toHaveBeenCalledTimes(logEntries);
  });

  it('never logs its arguments, and fails in the same words when the log cannot be written', async () => {
    const { bridge, send } = failingPage(new Error('Employee login is unavailable.'));
    send.mockImplementation(() => {
      throw new Error('The socket is closed.');
    });

    await expect(bridge.employee.verifyPin({ employeeId: 'e', pin: 'the-pin' })).rejects.toThrow(/^Employee login/);
    expect(JSON.stringify(send.mock.calls)).not.toContain('the-pin');
  });
});

it('shapes the arguments of the members that need it', async () => {
  const { bridge, requests } = pageOf();

  await bridge.pos.salesHistory();
  await bridge.pos.releaseExchangeCredit('token');
  await bridge.masters.update('id', { name: 'Red' }, 3);

  expect(requests).toEqual([
    ['pos:sales-history', ''],
    ['pos:release-exchange-credit', { reservationToken: 'token', userId: null }],
    ['masters:update', 'id', { name: 'Red' }, 3],
  ]);
});

it.each([
  [
    { success: true, data: [{ source_type: 'PURCHASE' }, { sourceType: 'PURCHASE' }, {}] },
    { count: 3, sources: { PURCHASE: 2, UNKNOWN: 1 } },
  ],
  [
    { success: false, data: null },
    { count: 0, sources: {} },
  ],
])('traces the pending labels and hands the answer on without logging it', async (answer, trace) => {
  const debug = vi.spyOn(console, 'debug').mockImplementation(() => {});
  const { bridge, send } = pageOf(() => answer);

  expect(await bridge.barcodeCenter.getPendingLabels()).toBe(answer);
  expect(debug).toHaveBeenCalledWith('[BarcodeLifecycle] IPC pending response', trace);
  expect(send).not.toHaveBeenCalled();
});

it('places the whole bridge and, on its own, the label group into the page', () => {
  const { bridge } = pageOf();

  expect(pageGlobals(bridge)).toEqual({ ormidaDesktop: bridge, barcodeCenter: bridge.barcodeCenter });
});
