import { randomUUID } from 'node:crypto';
import fs from 'node:fs';
import { openCloudDatabase, type CloudDatabase } from '#cloud/database';
import { enrolDevice } from '#cloud/devices';
import { listen, type Listener } from '#cloud/http/listener';
import { runOperatorCommand } from '#cloud/operator/command-line';
import type { Enrolment } from '#cloud/provisioning-file';
import { ensureShop } from '#cloud/shop';
import { storeIdentity } from '#hosts/provisioning/identity-file';
import { temporaryFolder } from './temporary-folder.ts';

/** The real cloud service of one shop, in this process, on a loopback port and a folder of its own. */
export class TestCloud {
  folder = '';
  url = '';
  private opened: CloudDatabase | undefined;
  private listener: Listener | undefined;

  get database(): CloudDatabase {
    if (!this.opened) {
      throw new Error('The cloud service has not been created.');
    }
    return this.opened;
  }

  async create(): Promise<void> {
    this.folder = temporaryFolder();
    this.url = '';
    this.opened = openCloudDatabase(this.folder);
    ensureShop(this.opened);
    await this.start();
  }

  /** Comes back at the address it had before `stop`. */
  async start(): Promise<void> {
    const port = Number(URL.parse(this.url)?.port ?? 0);
    this.listener = await listen({ database: this.database, reportFailure: console.error }, '127.0.0.1', port);
    this.url = this.listener.url;
  }

  async stop(): Promise<void> {
    await this.listener?.close();
    this.listener = undefined;
  }

  async remove(): Promise<void> {
    await this.stop();
    this.database.close();
    fs.rmSync(this.folder, { recursive: true, force: true });
  }

  enrol(name = 'Counter'): Enrolment {
    return enrolDevice(this.database, { id: randomUUID(), name }, this.url);
  }

  /** Enrols the shop that runs in this process. Services that read the identity only at start need a restart. */
  enrolRunningShop(): Enrolment {
    const enrolment = this.enrol();
    storeIdentity(enrolment, { selfProvisioned: false });
    return enrolment;
  }

  /** A request as the enrolled computer would send it. A text is sent as it is. */
  async post(computer: Pick<Enrolment, 'deviceToken'>, path: string, body: unknown = {}) {
    const response = await fetch(this.url + path, {
      method: 'POST',
      headers: { authorization: `Bearer ${computer.deviceToken}` },
      body: typeof body === 'string' ? body : JSON.stringify(body),
    });
    return { status: response.status, body: await response.json() };
  }

  /** Runs an operator's command, such as `operate('reset-pin', 'Ravi')`. */
  operate(...args: string[]): Promise<string> {
    return runOperatorCommand([...args, '--data', this.folder]);
  }
}
