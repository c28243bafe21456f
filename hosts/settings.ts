/** Where a development build finds the screens. */
export function developmentAddress(): string {
  return process.env['ORMIDA_DEV_URL'] || 'http://127.0.0.1:4300';
}
