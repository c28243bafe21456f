/*
 * Creates and reads the one shop of this service. Creation and reading share a lookup that gives
 * undefined when there is no shop, which readShop turns into an error for callers that cannot go
 * on without one.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import { createSelfSignedCertificate } from './certificate.ts';
import { atomically, type CloudDatabase } from './database.ts';

export interface Shop {
  id: string;
  code: string;
  name: string;
  configId: string;
  projectId: string;
  certificate: string;
  /**
   * Also keys the seal of pull cursors, so another key voids those already issued.
   */
  privateKey: string;
  /** The address given to the computer that was enrolled last; null until one is. */
  serviceUrl: string | null;
}

export function readShop(database: CloudDatabase): Shop {
  const shop = findShop(database);
  if (!shop) {
    throw new Error('This cloud service has no shop yet.');
  }
  return shop;
}

/**
 * An existing shop is left as it is, so a different name given at a later start changes nothing.
 */
export function ensureShop(database: CloudDatabase, name = 'My Shop'): void {
  atomically(database, () => {
    if (findShop(database)) {
      return;
    }
    // Three random bytes make six hex digits: 0a1b2c gives the code SHOP-0A1B2C and the project
    // ormida-shop-0a1b2c.
    const code = `SHOP-${randomBytes(3).toString('hex').toUpperCase()}`;
    database
      .prepare(
        `INSERT INTO shop (singleton, id, code, name, config_id, project_id, certificate, private_key)
         VALUES (1, @id, @code, @name, @configId, @projectId, @certificate, @privateKey)`,
      )
      .run({
        id: randomUUID(),
        code,
        name,
        configId: randomUUID(),
        projectId: `ormida-${code.toLowerCase()}`,
        ...createSelfSignedCertificate(`Ormida ${code}`),
      });
  });
}

export function findShop(database: CloudDatabase): Shop | undefined {
  return database
    .prepare<[], Shop>(
      `SELECT id, code, name, config_id AS configId, project_id AS projectId,
              certificate, private_key AS privateKey, service_url AS serviceUrl
       FROM shop`,
    )
    .get();
}
