import { createHash, randomBytes, randomUUID } from 'node:crypto';
import { atomically, type CloudDatabase } from './database.ts';
import type { Enrolment } from './provisioning-file.ts';
import { readShop } from './shop.ts';

export interface Device {
  id: string;
  name: string;
}

export function deviceOfToken(database: CloudDatabase, token: string): Device | undefined {
  return database.prepare<[string], Device>('SELECT id, name FROM devices WHERE token_hash = ?').get(hashOf(token));
}

export function listDevices(database: CloudDatabase): Device[] {
  return database.prepare<[], Device>('SELECT id, name FROM devices ORDER BY enrolled_at, rowid').all();
}

/** The computer that the service is embedded in, or was before it moved off-site. */
export function hostDevice(database: CloudDatabase): Device | undefined {
  return database.prepare<[], Device>('SELECT id, name FROM devices WHERE hosts_service = 1').get();
}

/** Enrols a computer that reaches the service at `serviceUrl`. One that is known keeps its id and its employees. */
export function enrolDevice(database: CloudDatabase, device: Device, serviceUrl: string): Enrolment {
  return atomically(database, () => {
    database.prepare('UPDATE shop SET service_url = ?').run(serviceUrl);
    return issueToken(database, device, serviceUrl);
  });
}

/** Enrols the computer that the service is embedded in, under the same id every time. */
export function enrolHostDevice(database: CloudDatabase, name: string, serviceUrl: string): Enrolment {
  return atomically(database, () => {
    const enrolment = issueToken(database, hostDevice(database) ?? { id: randomUUID(), name }, serviceUrl);
    database.prepare('UPDATE devices SET hosts_service = 1 WHERE id = ?').run(enrolment.deviceId);
    return enrolment;
  });
}

/** The device's earlier token, if any, stops working. */
function issueToken(database: CloudDatabase, device: Device, serviceUrl: string): Enrolment {
  const shop = readShop(database);
  const deviceToken = randomBytes(32).toString('base64url');
  database
    .prepare(
      `INSERT INTO devices (id, name, token_hash, enrolled_at) VALUES (?, ?, ?, ?)
       ON CONFLICT (id) DO UPDATE SET name = excluded.name, token_hash = excluded.token_hash`,
    )
    .run(device.id, device.name, hashOf(deviceToken), Date.now());
  return {
    shopId: shop.id,
    shopCode: shop.code,
    shopName: shop.name,
    deviceId: device.id,
    deviceName: device.name,
    deviceToken,
    cloudConfigId: shop.configId,
    cloudConfigVersion: 1,
    projectId: shop.projectId,
    serviceUrl,
    serviceCertificate: shop.certificate,
  };
}

function hashOf(token: string): string {
  return createHash('sha256').update(token).digest('hex');
}
