/*
 * Reports label jobs with more copies printed than requested: 3 of 3 passes, 4 of 3 fails.
 */
import { expect } from 'vitest';
import { queryAll } from '#core/database/connection';

export function checkLabelInvariants(): void {
  const overprinted = queryAll('SELECT job_code FROM barcode_print_jobs WHERE printed_copies > requested_copies');
  expect(overprinted, 'label jobs printed more often than was asked').toEqual([]);
}
