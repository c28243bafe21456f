/*
 * Builds a certificate by hand from nested DER values, each a tag, a length and its content. The
 * inner parts are encoded first, the finished content is signed, and content, algorithm and
 * signature are wrapped together as PEM.
 */
import { generateKeyPairSync, randomBytes, sign } from 'node:crypto';

const TAG = {
  integer: 0x02,
  bitString: 0x03,
  octetString: 0x04,
  objectId: 0x06,
  utf8String: 0x0c,
  utcTime: 0x17,
  generalizedTime: 0x18,
  sequence: 0x30,
  set: 0x31,
  version: 0xa0,
  extensions: 0xa3,
};
const ECDSA_WITH_SHA256 = '2a8648ce3d040302';
const COMMON_NAME = '550403';
const BASIC_CONSTRAINTS = '551d13';
const X509_VERSION_3 = 2;

/**
 * Makes a self-signed X.509 certificate (RFC 5280), which Node can read but not write. Computers pin this exact
 * certificate, so it names no address and never expires: neither a move nor a wrong clock locks a shop out.
 */
export function createSelfSignedCertificate(commonName: string): { certificate: string; privateKey: string } {
  const keys = generateKeyPairSync('ec', { namedCurve: 'prime256v1' });
  const algorithm = sequence(objectId(ECDSA_WITH_SHA256));
  const name = sequence(der(TAG.set, sequence(objectId(COMMON_NAME), der(TAG.utf8String, Buffer.from(commonName)))));
  // The leading 1 keeps the top bit clear, as DER would read a set one as negative.
  const positiveSerialNumber = der(TAG.integer, Buffer.of(1), randomBytes(15));
  // Two-digit years reach only to 2049, so the end needs the longer time format.
  const validity = sequence(
    der(TAG.utcTime, Buffer.from('700101000000Z')),
    der(TAG.generalizedTime, Buffer.from('99991231235959Z')),
  );
  // An empty sequence leaves the authority flag at its default, false.
  const notAnAuthority = sequence(objectId(BASIC_CONSTRAINTS), der(TAG.octetString, sequence()));
  // The standard fixes this order. The name appears twice, as issuer and as subject, because the
  // certificate signs itself.
  const content = sequence(
    der(TAG.version, der(TAG.integer, Buffer.of(X509_VERSION_3))),
    positiveSerialNumber,
    algorithm,
    name,
    validity,
    name,
    keys.publicKey.export({ type: 'spki', format: 'der' }),
    der(TAG.extensions, sequence(notAnAuthority)),
  );
  // The zero byte says that the last byte of the bit string has no unused bits.
  const signature = der(TAG.bitString, Buffer.of(0), sign('sha256', content, keys.privateKey));
  return {
    certificate: toPem(sequence(content, algorithm, signature)),
    privateKey: keys.privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
  };
}

function der(tag: number, ...parts: Buffer[]): Buffer {
  const content = Buffer.concat(parts);
  return Buffer.concat([Buffer.of(tag, ...lengthBytes(content.length)), content]);
}

/**
 * Lengths below 128 take one byte; 200 becomes 81 C8 and 300 becomes 82 01 2C. Two length bytes
 * reach up to 65535.
 */
function lengthBytes(length: number): number[] {
  if (length < 0x80) {
    return [length];
  }
  return length < 0x100 ? [0x81, length] : [0x82, length >> 8, length & 0xff];
}

function sequence(...parts: Buffer[]): Buffer {
  return der(TAG.sequence, ...parts);
}

function objectId(encoded: string): Buffer {
  return der(TAG.objectId, Buffer.from(encoded, 'hex'));
}

/**
 * PEM wraps base64 at 64 characters; the empty last entry ends the text with a line break.
 */
function toPem(certificate: Buffer): string {
  const lines = certificate.toString('base64').match(/.{1,64}/g) ?? [];
  return ['-----BEGIN CERTIFICATE-----', ...lines, '-----END CERTIFICATE-----', ''].join('\n');
}
