/*
 * Enrols another computer and writes the file that carries its token. Name, address, identity and
 * target file are checked before anything changes. Then one transaction spans both the enrolment
 * and the file, since the database keeps only the token's hash and the file is where the token
 * itself is kept. The address is stored for the whole shop, so changing it brings a warning about
 * computers enrolled earlier.
 */
import { randomUUID } from 'node:crypto';
import { existsSync, writeFileSync } from 'node:fs';
import { isIPv4 } from 'node:net';
import { hostname, networkInterfaces } from 'node:os';
import { resolve } from 'node:path';
import { atomically, type CloudDatabase } from '../database.ts';
import { ownDeviceId } from '../data-folders.ts';
import { type Device, enrolDevice, listDevices } from '../devices.ts';
import { formatProvisioningFile, MAX_NAME_LENGTH, PROVISIONING_FILE_NAME } from '../provisioning-file.ts';
import { DEFAULT_SERVICE_PORT, isSafeServiceUrl } from '../service-address.ts';
import { readShop } from '../shop.ts';

interface EnrolOptions {
  data?: string;
  url?: string;
  out?: string;
  replace?: string;
}

export function enrol(database: CloudDatabase, name: string, options: EnrolOptions): string {
  if (!name || name.length > MAX_NAME_LENGTH) {
    throw new Error(`Name the computer in at most ${MAX_NAME_LENGTH} characters, for example: enrol "Counter 2"`);
  }
  // Read before enrolDevice overwrites it; the warning at the end compares the two.
  const earlierUrl = readShop(database).serviceUrl;
  const url = options.url ?? earlierUrl ?? addressOnNetwork();
  if (!isSafeServiceUrl(url) || isAddressWithoutPort(url)) {
    throw new Error(`The address must look like https://192.168.1.10:${DEFAULT_SERVICE_PORT}.`);
  }
  requireSoundPlace(listDevices(database), name, options.replace);
  // The id comes from the application installed here, so it is compared only when its default
  // folder is in use. Replacing it would void this computer's own token.
  if (options.replace && options.data === undefined && options.replace === ownDeviceId()) {
    throw new Error(`${options.replace} is this computer itself. Name the one that is replaced: see "list".`);
  }
  const file = resolve(options.out ?? PROVISIONING_FILE_NAME);
  if (existsSync(file)) {
    throw new Error(`${file} already exists. Move it to its computer first, or name another file with --out.`);
  }

  // A file that cannot be written takes the enrolment back with it.
  atomically(database, () => {
    // enrolDevice opens a transaction of its own, which nests in this one as a savepoint, so the
    // outer rollback undoes it too.
    const enrolment = enrolDevice(database, { id: options.replace ?? randomUUID(), name }, url);
    // The wx flag makes this fail, rather than overwrite, if the file has appeared since the check
    // above.
    writeFileSync(file, formatProvisioningFile(enrolment), { mode: 0o600, flag: 'wx' });
  });
  return [
    `Wrote ${file}. With it ${name} reaches the service at ${url}.`,
    `Move it to "ormida-erp/configuration/${PROVISIONING_FILE_NAME}" in that computer's application-data folder,`,
    'then start Ormida ERP there. The file is a key to the shop: keep no copy.',
    ...(earlierUrl && earlierUrl !== url
      ? [
          `Computers that look for the service at ${earlierUrl} may not find it any more: enrol them anew with --replace.`,
        ]
      : []),
  ].join('\n');
}

/** Behind a name a proxy may answer at the usual port. At an IP address the service itself does, at its own. */
function isAddressWithoutPort(url: string): boolean {
  const { hostname } = new URL(url);
  const isAddress = isIPv4(hostname) || hostname.startsWith('[');
  // Looks at the text because URL drops a default port, so an explicit :443 still counts. The last
  // group of an IPv6 address is followed by a bracket and is not taken for a port.
  return isAddress && !/:\d+(\/|$)/.test(url);
}

/** Under a second id, a computer could no longer change the logins that it told the service of under its first. */
function requireSoundPlace(enrolled: Device[], name: string, replace: string | undefined): void {
  if (replace) {
    // Enrolling inserts an id that it does not know, so a mistyped one would add a computer
    // instead of replacing one.
    if (!enrolled.some(({ id }) => id === replace)) {
      throw new Error(`No computer has the id "${replace}". See "list".`);
    }
    return;
  }
  const namesake = enrolled.find((device) => device.name.toLowerCase() === name.toLowerCase());
  if (namesake) {
    throw new Error(
      `"${namesake.name}" is enrolled already. For that computer or its successor, add --replace ${namesake.id}. ` +
        'For a further computer, choose another name.',
    );
  }
}

function addressOnNetwork(): string {
  const network = Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .find(({ family, internal }) => family === 'IPv4' && !internal);
  // Without an external IPv4 address the computer's host name takes its place.
  return `https://${network?.address ?? hostname()}:${DEFAULT_SERVICE_PORT}`;
}
