/*
 * Pins down which stored forms a scan may stand for, which one is preferred, and how loosely
 * stored and typed codes match.
 */
import { expect, test } from 'vitest';
import { barcodeSearchForms, matchesScannedCode, preferredScanCode, scannedCodeCandidates } from './barcode-candidates';

// In the first row the check digit 2 is valid, so the payload 03600029145 and its zero-padded form
// join; with 3 as the last digit nothing is derived.
test.each([
  ['036000291452', ['036000291452', '03600029145', '003600029145'], '003600029145'],
  ['036000291453', ['036000291453'], '036000291453'],
  ['1234567890128', ['1234567890128', '123456789012'], '123456789012'],
  ['01234567890128', ['01234567890128', '012345678901', '1234567890128', '123456789012'], '012345678901'],
  [' ABC-123\r\n', ['ABC123'], 'ABC123'],
  [' - ', [], ''],
])('the scan %j', (scanned, candidates, preferred) => {
  expect(scannedCodeCandidates(scanned)).toEqual(candidates);
  expect(preferredScanCode(scanned)).toBe(preferred);
});

// Either side may be the shorter: 4567 lies inside the stored code, and ABC12 begins with abc1.
test.each([
  ['123456789012', '4567', true],
  ['abc1', 'ABC12', true],
  ['123456789012', '999', false],
  ['', '1', false],
  ['1', '-', false],
])('stored %j against typed %j: %s', (stored, typed, matches) => {
  expect(matchesScannedCode(stored, typed)).toBe(matches);
});

test('an issued barcode is also found as its label prints it', () => {
  expect(barcodeSearchForms('036000291452')).toEqual(['036000291452', '0360002914522']);
});
