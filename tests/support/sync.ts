import { once } from 'node:events';
import fs from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import path from 'node:path';
import { text } from 'node:stream/consumers';
import { afterEach, beforeEach } from 'vitest';
import type { Enrolment } from '#cloud/provisioning-file';
import { pullChanges } from '#cloud/sync/pull';
import type { IncomingChange, SyncRow } from '#common/sync/sync-exchange';
import { BUSINESS_SYNC_TABLES } from '#common/sync/sync-tables';
import { queryAll } from '#core/database/connection';
import { BusinessEntitySyncService } from '#core/sync/business-entity-sync-service';
import { BusinessSyncEngine } from '#core/sync/business-sync-engine';
import { HostedBusinessCloudAdapter } from '#core/sync/hosted-business-cloud-adapter';
import { SyncOutboxService } from '#core/sync/sync-outbox-service';
import type { TestCloud } from './test-cloud.ts';
import type { TestShop } from './test-shop.ts';

/** What becomes of one request. A record is answered in the service's place. */
export type Fate = 'DELIVERED' | 'REQUEST_LOST' | 'ANSWER_LOST' | 'DUPLICATED' | { status: number; body: string };

/** The network between a computer and the cloud service, as a real proxy on loopback. */
export class FaultyLink {
  url = '';
  /** Asked while the computer waits, so it may also act in the middle of a cycle. */
  fateOf: (action: string, body: string) => Fate | Promise<Fate> = () => 'DELIVERED';
  private readonly cloud: TestCloud;
  private readonly server = createServer((request, response) => {
    this.relay(request, response).catch(() => response.destroy());
  });

  constructor(cloud: TestCloud) {
    this.cloud = cloud;
  }

  heal(): void {
    this.fateOf = () => 'DELIVERED';
  }

  async open(): Promise<void> {
    this.heal();
    await once(this.server.listen(0, '127.0.0.1'), 'listening');
    const address = this.server.address();
    this.url = `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}`;
  }

  async close(): Promise<void> {
    await once(this.server.close(), 'close');
  }

  private async relay(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const body = await text(request);
    const target = request.url ?? '';
    const fate = await this.fateOf(path.posix.basename(target), body);
    if (typeof fate === 'object') {
      response.writeHead(fate.status).end(fate.body);
      return;
    }
    if (fate === 'REQUEST_LOST') {
      response.destroy();
      return;
    }
    const headers = { authorization: request.headers.authorization ?? '', connection: 'close' };
    const forward = async () => {
      const answer = await fetch(this.cloud.url + target, { method: 'POST', headers, body });
      return { status: answer.status, text: await answer.text() };
    };
    if (fate === 'DUPLICATED') {
      await forward();
    }
    const answer = await forward();
    if (fate === 'ANSWER_LOST') {
      response.destroy();
    } else {
      response.writeHead(answer.status).end(answer.text);
    }
  }
}

export function useFaultyLink(cloud: TestCloud): FaultyLink {
  const link = new FaultyLink(cloud);
  beforeEach(() => link.open());
  afterEach(() => link.close());
  return link;
}

/** Brings up the running shop's sync as the cloud-owning computer does, but leaves no timer armed. */
export async function startSync(computer: Enrolment, url = computer.serviceUrl): Promise<BusinessSyncEngine> {
  const entities = new BusinessEntitySyncService();
  entities.initialize(computer.deviceId, computer);
  const adapter = new HostedBusinessCloudAdapter(url, () => computer.deviceToken);
  const engine = new BusinessSyncEngine(true, new SyncOutboxService(), adapter, entities);
  await engine.prepareFreshDatabaseBootstrap();
  entities.seedExisting(computer.deviceId);
  engine.start();
  engine.stop();
  return engine;
}

/** Leaves the running shop for a new, empty installation, which is removed with the first. */
export async function moveToFreshDatabase(shop: TestShop): Promise<void> {
  await shop.stop();
  await shop.start(fs.mkdtempSync(path.join(shop.folder, 'fresh-')));
}

/** Rows by table, in the order of their ids. */
type Tables = Record<string, SyncRow[]>;

export function localTables(): Tables {
  return Object.fromEntries(
    BUSINESS_SYNC_TABLES.map(({ name }) => [name, queryAll<SyncRow>(`SELECT * FROM ${name} ORDER BY id`)]),
  );
}

/** What the service would give a fresh database. */
export function cloudTables({ database }: Pick<TestCloud, 'database'>): Tables {
  const { changes } = pullChanges(database, null, Number.MAX_SAFE_INTEGER - 1);
  changes.sort((first, second) => (first.entityId < second.entityId ? -1 : 1));
  const rowsOf = (table: string) =>
    changes.flatMap(({ payload }) => (payload.table === table && payload.data ? [payload.data] : []));
  return Object.fromEntries(BUSINESS_SYNC_TABLES.map(({ name }) => [name, rowsOf(name)]));
}

/** A change of another computer, as a pull would bring it. */
export function aPulledChange(table: string, data: SyncRow, fields: Partial<IncomingChange> = {}): IncomingChange {
  return {
    eventId: crypto.randomUUID(),
    source: 'other-computer',
    entityType: table.toUpperCase(),
    entityId: String(data['id']),
    operation: 'UPDATE',
    version: Number(data['updated_at'] ?? 1),
    payload: { table, data, deleted: false },
    ...fields,
  };
}
