import { openWindow } from '#tests/support/screens';
import { expect, test, vi } from 'vitest';
import { BarcodeCenterClient } from './barcode-center-client';

function clientAnswering(envelope: object): BarcodeCenterClient {
  const client = openWindow(undefined).get(BarcodeCenterClient);
  const answer = async () => ({ success: true, message: '', errors: [], data: null, ...envelope });
  vi.stubGlobal('barcodeCenter', { testPrinter: answer, getPrintExecution: answer });
  return client;
}

test.each([
  [{ success: false, message: 'Printer was not found.' }, 'Printer was not found.'],
  [{ success: false, errors: ['One.', 'Two.'] }, 'One. Two.'],
  [{ data: null }, 'Barcode operation failed.'],
  [{ data: { success: false, message: '', errors: [] } }, 'Printer test failed.'],
])('the envelope %j is raised as "%s"', async (envelope, message) => {
  await expect(clientAnswering(envelope).testPrinter('p1')).rejects.toThrow(message);
});

test('a print run that does not exist is an answer', async () => {
  expect(await clientAnswering({ data: null }).getPrintExecution('x')).toBeNull();
});
