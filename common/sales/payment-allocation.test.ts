/*
 * Runs the payment split for each method against expected amounts, then checks the refusals by
 * their messages. Received money defaults to the total, and only cash yields change: 500 for
 * 499.50 gives 0.50 back.
 */
import { expect, it } from 'vitest';
import { resolvePaymentAllocation } from './payment-allocation.ts';

it.each([
  ['CASH', 499.5, { receivedAmount: '500' }, [499.5, 0, 500, 0.5]],
  ['CASH', 0, {}, [0, 0, 0, 0]],
  ['UPI', 250, { receivedAmount: 100, cashAmount: 50 }, [0, 250, 100, 0]],
  ['CARD', 250, {}, [0, 0, 250, 0]],
  ['SPLIT', 1000, { cashAmount: 350, upiAmount: 649.995 }, [350, 649.995, 1000, 0]],
] as const)('allocates %s of %d with %j', (method, total, tendered, amounts) => {
  const [cashAmount, upiAmount, receivedAmount, balanceAmount] = amounts;
  const allocation = resolvePaymentAllocation(method, total, tendered);
  expect(allocation).toEqual({ cashAmount, upiAmount, receivedAmount, balanceAmount });
});

// The last row leaves out the UPI part, which counts as 0, so the split is 0.01 short and refused,
// while the 0.005 gap above passes.
it.each([
  ['CASH', { receivedAmount: 999.99 }, 'Cash received cannot be less than total.'],
  ['CASH', { receivedAmount: 'plenty' }, 'Payment amounts are invalid.'],
  ['SPLIT', { cashAmount: -50, upiAmount: 1050 }, 'Payment amounts are invalid.'],
  ['SPLIT', { cashAmount: 999.99 }, 'Split cash and UPI amounts must equal the bill total.'],
] as const)('refuses %s of 1000 with %j', (method, tendered, message) => {
  expect(() => resolvePaymentAllocation(method, 1000, tendered)).toThrow(message);
});
