import { randomUUID } from 'node:crypto';
import { existsSync, writeFileSync } from 'node:fs';
import { hostname, networkInterfaces } from 'node:os';
import { resolve } from 'node:path';
import { atomically, type CloudDatabase } from '../database.ts';
import { enrolDevice, listDevices } from '../devices.ts';
import { formatProvisioningFile, MAX_NAME_LENGTH, PROVISIONING_FILE_NAME } from '../provisioning-file.ts';
import { DEFAULT_SERVICE_PORT, isSafeServiceUrl } from '../service-address.ts';
import { readShop } from '../shop.ts';

interface EnrolOptions {
  url?: string;
  out?: string;
  replace?: string;
}

export function enrol(database: CloudDatabase, name: string, options: EnrolOptions): string {
  if (!name || name.length > MAX_NAME_LENGTH) {
    throw new Error(`Name the computer in at most ${MAX_NAME_LENGTH} characters, for example: enrol "Counter 2"`);
  }
  const url = options.url ?? readShop(database).serviceUrl ?? addressOnNetwork();
  if (!isSafeServiceUrl(url)) {
    throw new Error(`The address must look like https://192.168.1.10:${DEFAULT_SERVICE_PORT}.`);
  }
  if (options.replace && !listDevices(database).some((device) => device.id === options.replace)) {
    throw new Error(`No computer has the id "${options.replace}". See "list".`);
  }
  const file = resolve(options.out ?? PROVISIONING_FILE_NAME);
  if (existsSync(file)) {
    throw new Error(`${file} already exists. Move it to its computer first, or name another file with --out.`);
  }

  // A file that cannot be written takes the enrolment back with it.
  atomically(database, () => {
    const enrolment = enrolDevice(database, { id: options.replace ?? randomUUID(), name }, url);
    writeFileSync(file, formatProvisioningFile(enrolment), { mode: 0o600, flag: 'wx' });
  });
  return [
    `Wrote ${file}. With it ${name} reaches the service at ${url}.`,
    `Move it to "ormida-erp/configuration/${PROVISIONING_FILE_NAME}" in that computer's application-data folder,`,
    'then start Ormida ERP there. The file is a key to the shop: keep no copy.',
  ].join('\n');
}

function addressOnNetwork(): string {
  const network = Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .find(({ family, internal }) => family === 'IPv4' && !internal);
  return `https://${network?.address ?? hostname()}:${DEFAULT_SERVICE_PORT}`;
}
