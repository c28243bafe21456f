/*
 * Gives the two parsers answers that are valid except for one change, and checks which error each
 * change brings.
 */
import { expect, test } from 'vitest';
import { parseLogin, parseUsers } from './login-contract.ts';

const shop = { shopId: 'shop' };
const user = {
  employeeId: '7',
  name: 'Ravi',
  roleCode: 'CASHIER',
  roleName: 'Cashier',
  accessStatus: 'ACTIVE',
  pinStatus: 'NOT_SET',
  permissions: [],
};

// Each row replaces top-level fields of a valid answer. The DISABLED row shows that entries are
// checked before inactive ones are dropped: its blank roleCode still fails the whole list.
test.each([
  [{ success: false }, 'does not match the activated shop'],
  [{ shop: { shopId: 'other' } }, 'does not match the activated shop'],
  [{ users: null }, 'does not match the activated shop'],
  [{ users: [[]] }, 'Invalid ERP users API response.'],
  [{ users: [{ ...user, accessStatus: 'DISABLED', roleCode: ' ' }] }, 'missing required identity fields'],
  [{ users: [user, user] }, 'Duplicate ERP login identities'],
])('a user list with %j is rejected', (changes, message) => {
  expect(() => parseUsers({ success: true, shop, users: [user], ...changes }, 'shop')).toThrow(message);
});

// The caller asks for employee '7' of 'shop', so an answer about '8' is refused although that user
// is well formed.
test.each([
  [{ shop: { shopId: 'other' } }, 'Login shop identity mismatch.'],
  [{ user: { ...user, employeeId: '8' } }, 'Login user identity mismatch.'],
  [{ user: { ...user, permissions: null } }, 'ERP login permissions are missing.'],
  [{ user: { ...user, permissions: [{ moduleCode: 'POS', access: 'ALL' }] } }, 'Invalid ERP permission.'],
])('a login answer with %j is rejected', (changes, message) => {
  expect(() => parseLogin({ shop, user, ...changes }, 'shop', '7')).toThrow(message);
});
