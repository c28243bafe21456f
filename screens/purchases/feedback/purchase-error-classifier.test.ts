import '#tests/support/screens';
import { expect, test } from 'vitest';
import { PurchaseErrorClassifier } from './purchase-error-classifier';

const classify = (failure: unknown) =>
  new PurchaseErrorClassifier().classify(failure, { title: 'Failed', invoiceNumber: ' B-7 ', supplierName: 'Mehta' });

const fromCore = (message: string) => new Error(`Error invoking remote method 'purchases:save': Error: ${message}`);

test.each([
  [
    'This supplier invoice number already exists.',
    'DUPLICATE_INVOICE',
    /^Invoice number "B-7" already exists for Mehta\./,
  ],
  ['This purchase was changed elsewhere. Refresh and try again.', 'VERSION_CONFLICT', /another window/],
  ['database is locked after a timeout', 'DATABASE_BUSY', /is busy/],
  ['The request timed out.', 'CONNECTION_ERROR', /could not be reached/],
  ['Cannot reach Main / Host. Check the Host app.', 'CONNECTION_ERROR', /^Cannot reach Main \/ Host/],
  ['Configure variants for Network Cable before saving.', 'VALIDATION', /^Configure variants for Network Cable/],
  ['Purchase date is required.', 'VALIDATION', /^Enter the purchase date/],
  ['Purchase was not found.', 'NOT_FOUND', /could not be found/],
  ['Only draft purchases can be edited.', 'NOT_EDITABLE', /no longer an editable draft/],
  ['Something odd.\nQuantity cannot be negative.', 'PURCHASE_ERROR', /^The operation could not be completed/],
])('%s', (text, code, message) => {
  const failure = fromCore(text);
  expect(classify(failure)).toMatchObject({ code, message: expect.stringMatching(message), details: failure.message });
});

test('the details gather codes and causes, end at a cycle and are cut short', () => {
  const failure = { message: 'Write failed.', code: 'SQLITE_FULL', cause: {} };
  failure.cause = failure;

  expect(classify(failure)).toMatchObject({ code: 'DISK_FULL', details: 'Write failed.\nSQLITE_FULL' });
  expect(classify('x'.repeat(5000)).details).toHaveLength(4000);
  expect(classify(undefined)).toMatchObject({ code: 'PURCHASE_ERROR', details: undefined });
});
