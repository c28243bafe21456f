/*
 * Feeds hand-made incoming changes to the database's side of the sync and reads the outcome back
 * from the tables. The tests settle which copy of a row wins, when a page is undone, and how rows
 * created twice under different ids are brought together. One service instance serves them all, so
 * a device id or cursor key set by one test stays in force until `initialize` is called again.
 */
import { expect, it, vi } from 'vitest';
import type { SyncRow } from '#common/sync/sync-exchange';
import { execute, queryAll, queryOne } from '#core/database/connection';
import { aMaster, aProduct, aStockedProduct } from '#tests/support/catalogue';
import { countRows, expectRefusal } from '#tests/support/refusals';
import { useShop } from '#tests/support/shop';
import { aPulledChange } from '#tests/support/sync';
import { BusinessEntitySyncService } from './business-entity-sync-service.ts';
import { SyncOutboxService } from './sync-outbox-service.ts';

useShop({ invariants: false });

const entities = new BusinessEntitySyncService();

const firstRow = (table: string) => queryOne<SyncRow>(`SELECT * FROM ${table}`) ?? {};
const brandNames = () => queryAll(`SELECT name FROM masters WHERE master_type = 'BRAND' ORDER BY name`);
const deletionOf = (table: string, id: unknown) => aPulledChange(table, { id }, { operation: 'DELETE' });

/**
 * The fixed id and `updated_at` make two calls describe the same row at the same version, unless
 * `fields` says otherwise.
 */
function aPulledBrand(fields: SyncRow = {}) {
  const row = { id: 'remote', master_type: 'BRAND', code: 'BRD000007', name: 'Tara', created_at: 1, updated_at: 100 };
  return aPulledChange('masters', { ...row, ...fields });
}

it('applies an event once, lets only a newer version win, and queues nothing', () => {
  // The odd key is no column of the table. It must be dropped, as it would break a statement that
  // took it for a column name.
  const change = aPulledBrand({ 'name" = 1; --': 'ignored' });
  expect(entities.applyIncoming([change], '101')).toBe(1);
  // The first change is stopped by its event id. The second is a new event, but its version of 100
  // is not above the stored one.
  expect(entities.applyIncoming([change, aPulledBrand({ name: 'Same version' })])).toBe(0);
  expect(entities.applyIncoming([aPulledBrand({ name: 'Newer', updated_at: 101 })], null)).toBe(1);

  expect(brandNames()).toEqual([{ name: 'Newer' }]);
  // The null cursor of the last call leaves '101' in place. The inbox holds three events, because
  // the one that lost on its version is recorded too.
  expect([entities.getCursor(), countRows('sync_inbox'), countRows('sync_outbox')]).toEqual(['101', 3, 0]);
  // The pulled code BRD000007 counts as issued, so local numbering goes on at 8.
  expect(aMaster('BRAND').code).toBe('BRD000008');
});

it('rolls back the whole of a page that it cannot apply', () => {
  // The brand could be applied by itself, but the unsupported row after it must take it down as
  // well.
  const page = [aPulledBrand(), aPulledChange('employees', { id: 'e' })];
  expectRefusal(() => entities.applyIncoming(page, '102'), 'Unsupported synchronized entity type.');
});

it('keeps a cursor for each shop and configuration', () => {
  const scope = { shopId: 'shop', cloudConfigId: 'config', cloudConfigVersion: 1 };
  entities.initialize('till', scope);
  entities.setCursor('7');
  // The configuration version is part of the cursor's key, so version 2 starts without a cursor
  // and version 1 finds its '7' again.
  entities.initialize('till', { ...scope, cloudConfigVersion: 2 });
  expect(entities.getCursor()).toBeNull();
  entities.initialize('till', scope);
  expect(entities.getCursor()).toBe('7');
});

it('never changes an immutable row, and stops at a newer copy from elsewhere', () => {
  entities.initialize('till');
  aStockedProduct();
  const table = 'inventory_stock_movements';
  const movement = firstRow(table);
  const differing = { ...movement, quantity_delta: 99 };
  const version = Number(movement['created_at']) + 1;

  // None of these may raise a conflict: a newer differing copy that came from this very till, a
  // newer copy with the same content, a differing copy without a raised version, and a deletion.
  const harmless = [
    aPulledChange(table, differing, { version, source: 'till' }),
    aPulledChange(table, movement, { version }),
    aPulledChange(table, differing),
    deletionOf(table, movement['id']),
  ];
  expect(entities.applyIncoming(harmless)).toBe(0);
  expect(firstRow(table)).toEqual(movement);
  expectRefusal(
    () => entities.applyIncoming([aPulledChange(table, differing, { version })]),
    `Sync conflict for immutable entity: ${table}/${String(movement['id'])}.`,
  );
});

it('applies a deletion unless other rows refer to the row', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  // A stock movement refers to this SKU, so it has to stay, while nothing refers to the brand.
  const used = deletionOf('product_skus', aStockedProduct().sku.id);
  entities.applyIncoming([used, deletionOf('masters', aMaster('BRAND').id)]);

  // The ignored deletion counts as processed too, which is why the inbox holds both events.
  expect([countRows('product_skus'), brandNames(), countRows('sync_inbox')]).toEqual([1, [], 2]);
  expect(warn).toHaveBeenCalledWith('[CloudSync] Ignoring remote tombstone for referenced entity', {
    table: 'product_skus',
    entityId: used.entityId,
    eventId: used.eventId,
  });
});

it('takes twins for the local master, by name before code, and for the local SKU', () => {
  const byCode = aMaster('BRAND', 'Other');
  const byName = aMaster('BRAND', 'Tara');
  const { sku } = aStockedProduct();
  // The brand carries the name of one local brand and the code of the other, and the name decides,
  // whatever its case and outer blanks. Later changes in the page refer to 'remote' and 'twin',
  // which must be turned into the local ids before they are stored.
  entities.applyIncoming([
    aPulledBrand({ name: ' tARA ', code: byCode.code }),
    aPulledChange('products', { ...firstRow('products'), brand_id: 'remote', updated_at: Date.now() + 1 }),
    aPulledChange('product_skus', { ...firstRow('product_skus'), id: 'twin' }),
    aPulledChange('inventory_stock_movements', {
      ...firstRow('inventory_stock_movements'),
      id: 'moved',
      product_sku_id: 'twin',
      source_line_id: null,
    }),
  ]);

  expect([brandNames().length, countRows('product_skus')]).toEqual([2, 1]);
  expect(firstRow('products')['brand_id']).toBe(byName.id);
  expect(queryAll('SELECT product_sku_id AS id FROM inventory_stock_movements')).toEqual([
    { id: sku.id },
    { id: sku.id },
  ]);
});

it('does not take a master for the one that has its former name', () => {
  entities.applyIncoming([aPulledBrand({ id: 'renamed', code: 'BRD000001', name: 'Tara Home', updated_at: 200 })]);
  aMaster('BRAND', 'Tara');
  // The first copy still has the name Tara, but its id is already here at version 200, so it is no
  // twin of the local brand. A deleted brand must not be matched by name either.
  entities.applyIncoming([aPulledBrand({ id: 'renamed', code: 'BRD000001' }), aPulledBrand({ is_deleted: 1 })]);
  expect(countRows('sync_master_aliases')).toBe(0);
});

it('seeds once, and hydrates a row that has gone as deleted', () => {
  const { sku } = aProduct();
  // Creating the product queued its rows already. Without this they would mix with the seeded
  // ones.
  execute('DELETE FROM sync_outbox');
  expect([entities.seedExisting('till'), entities.seedExisting('till')]).toEqual([14, 0]);

  const entries = new SyncOutboxService().ready();
  execute('DELETE FROM product_skus');
  // Hydration reads the row when it is about to be sent. The entry stays a CREATE, and its payload
  // tells that the row has gone.
  expect(entities.hydrate(entries).at(-1)).toMatchObject({
    entityId: sku.id,
    operation: 'CREATE',
    payloadJson: '{"table":"product_skus","data":null,"deleted":true}',
  });
});
