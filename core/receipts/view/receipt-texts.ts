// Numbers, dates and times are written by hand: locale data can hold spaces that a receipt printer does not know.
import { startOfLocalDayAfter, twoDigits } from '#common/local-date';
import { finiteNumber } from '#common/plain-values';
import type { CurrencySymbolMode } from '#common/receipts/printing-configuration';
import type { Amount } from '../receipt-document.ts';

export type ReceiptTarget = 'PRINT' | 'PREVIEW';

export type MoneyText = (amount: Amount) => string;

export function formatReceiptMoney(amount: Amount, target: ReceiptTarget, mode: CurrencySymbolMode): string {
  const value = finiteNumber(amount);
  const paise = toPaise(Math.abs(value));
  const rupees = String(Math.floor(paise / 100)).replace(/(\d)(?=(\d\d)*\d{3}$)/g, '$1,');
  const currency = target === 'PREVIEW' || mode === 'RUPEE' ? '₹' : 'Rs.';
  return `${currency}${value < 0 && paise > 0 ? '-' : ''}${rupees}.${twoDigits(paise % 100)}`;
}

/** Moves the point in the shortest decimal form, where 1.005 is a half; multiplying by 100 would leave it short. */
function toPaise(rupees: number): number {
  const [digits, exponent] = rupees.toExponential().split('e');
  return Math.round(Number(`${digits}e${Number(exponent) + 2}`));
}

/** 8/8/2026 */
export function billDate(moment: Date): string {
  return `${moment.getDate()}/${moment.getMonth() + 1}/${moment.getFullYear()}`;
}

/** 09:30 am */
export function billTime(moment: Date): string {
  const hours = moment.getHours();
  return `${twoDigits(hours % 12 || 12)}:${twoDigits(moment.getMinutes())} ${hours < 12 ? 'am' : 'pm'}`;
}

/** 15-08-2026 */
export function validUntilDate(moment: Date, days: number): string {
  const last = new Date(startOfLocalDayAfter(moment, days));
  return `${twoDigits(last.getDate())}-${twoDigits(last.getMonth() + 1)}-${last.getFullYear()}`;
}

/** Breaks between words only. A blank text gives one empty line. */
export function wrap(text: string, width: number): string[] {
  const lines: string[] = [];
  let line = '';
  for (const word of text.trim().split(/\s+/)) {
    if (line && line.length + 1 + word.length > width) {
      lines.push(line);
      line = word;
    } else {
      line = line ? `${line} ${word}` : word;
    }
  }
  return [...lines, line];
}

/** Breaks a word too, when it is longer than a line. */
export function wrapWhole(text: string, width: number): string[] {
  const lineOfCharacters = new RegExp(`.{1,${Math.max(1, width)}}`, 'gu');
  return wrap(text, width).flatMap((line) => line.match(lineOfCharacters) ?? line);
}
