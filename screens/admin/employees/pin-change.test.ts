import { expect, test } from 'vitest';
import { PinChange } from './pin-change';

test.each([
  [true, '', '', true, ''],
  [false, '', '', false, ''],
  [false, '2468', '', false, 'Confirm PIN is required.'],
  [true, '2468', '', false, ''],
  [true, '2468', '24', false, ''],
  [true, '2468', '2469', false, 'PIN does not match.'],
  [true, '', '2', false, 'PIN does not match.'],
  [false, 'abcd', 'abcd', false, ''],
  [false, '2468', '2468', true, ''],
])('stored PIN %s, typed "%s" and "%s": valid %s', (hasPin, pin, confirmation, valid, error) => {
  const change = new PinChange(hasPin);
  change.pin.set(pin);
  change.confirmPin.set(confirmation);
  expect([change.valid(), change.confirmError()]).toEqual([valid, error]);
});
