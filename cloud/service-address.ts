import { isIPv4 } from 'node:net';

export const DEFAULT_SERVICE_PORT = 47833;
export const EVERY_INTERFACE = '0.0.0.0';

export function isLoopback(host: string): boolean {
  return ['localhost', '::1', '[::1]'].includes(host) || (isIPv4(host) && host.startsWith('127.'));
}

/** A device token may travel over HTTPS, or unencrypted only where it never leaves the computer. */
export function isSafeServiceUrl(text: string): boolean {
  const url = URL.parse(text);
  return url?.protocol === 'https:' || (url?.protocol === 'http:' && isLoopback(url.hostname));
}
