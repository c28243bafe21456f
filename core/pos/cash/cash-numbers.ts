import { randomInt } from 'node:crypto';
import { utcDigits } from '#common/local-date';

export function cashSessionNumber(openedAt: number): string {
  return `CS-${utcDigits(openedAt)}`;
}

export function ledgerNumber(prefix: 'EXP' | 'FIN', createdAt: number): string {
  return `${prefix}-${utcDigits(createdAt)}-${String(randomInt(1000)).padStart(3, '0')}`;
}
