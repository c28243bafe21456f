import { expect, it, vi } from 'vitest';
import { HandlerRegistry } from '#core/ipc/handler-registry';
import { registerHandlers } from '#core/main/register-handlers';
import { CASHIER, manualRow } from '#tests/support/sales';
import { requestMembers } from './members.ts';
import { useSingleSystem } from './single-system.ts';

const shop = useSingleSystem();

const kebab = (member: string) => member.replace(/[A-Z]/g, (capital) => `-${capital.toLowerCase()}`);
const unchanged = (member: string) => member;
const mixed = (member: string) => (['getStatus', 'changeLocation'].includes(member) ? kebab(member) : member);

/** The naming of the channels, stated apart from the table, so that a slip in the table shows. */
const GROUPS: Record<string, [area: string, style: (member: string) => string, members: number]> = {
  activation: ['activation', kebab, 5],
  cloudSync: ['cloudSync', unchanged, 8],
  accessControl: ['access-control', kebab, 7],
  employee: ['employee', kebab, 23],
  templates: ['templates', unchanged, 12],
  database: ['database', mixed, 12],
  identity: ['identity', kebab, 3],
  shopProfile: ['shop-profile', kebab, 2],
  masters: ['masters', kebab, 6],
  suppliers: ['suppliers', kebab, 11],
  aiPurchase: ['ai-purchase', kebab, 4],
  purchases: ['purchases', kebab, 5],
  inventory: ['inventory', kebab, 18],
  expenses: ['expenses', kebab, 5],
  pos: ['pos', kebab, 39],
  products: ['products', kebab, 8],
  barcodeCenter: ['barcode', unchanged, 47],
  application: ['application', unchanged, 1],
  logs: ['runtime-log', unchanged, 5],
};

function channelOf(name: string): string {
  const [group = '', member = ''] = name.split('.');
  const [area, style] = GROUPS[group] ?? [];
  return `${area}:${style?.(member)}`;
}

it('offers these groups, in this order, and nothing else', () => {
  const offered = Object.entries(shop.bridge).map(([group, members]) => [group, Object.keys(members).length]);

  expect(offered).toEqual(Object.entries(GROUPS).map(([group, [, , members]]) => [group, members]));
});

it.each([1, 2])('reaches a handler on the channel of every member after %i registration(s)', async (registrations) => {
  if (registrations === 2) {
    registerHandlers();
  }
  vi.spyOn(shop.host.platform, 'quit').mockImplementation(() => {});
  const answer = vi.spyOn(HandlerRegistry.getInstance(), 'answer');

  for (const { name, call } of requestMembers(shop.bridge)) {
    answer.mockClear();
    const failure = await call().then(() => '', String);

    expect(answer.mock.calls.map(([channel]) => channel)).toEqual([channelOf(name)]);
    expect(failure, name).not.toContain('No handler registered');
  }
});

it('hands each listener a sales event once, before the answer, until it unsubscribes', async () => {
  registerHandlers();
  const { pos } = shop.bridge;
  const [staying, leaving] = [vi.fn(), vi.fn()];
  pos.onSalesEvent(staying);
  const unsubscribe = pos.onSalesEvent(leaving);

  const { saleId } = await pos.createBill({ items: [manualRow(100)], cashier: CASHIER });
  expect(staying).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ eventType: 'SALE_AWAITING_PAYMENT', entityId: saleId }),
  );

  unsubscribe();
  await pos.cancelSale(saleId);
  expect(staying).toHaveBeenCalledTimes(2);
  expect(leaving).toHaveBeenCalledTimes(1);
});
