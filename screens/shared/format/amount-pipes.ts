import { Pipe, type PipeTransform } from '@angular/core';

// The purchase and inventory screens group digits in threes, unlike the rest of the application.
const RUPEES = { style: 'currency', currency: 'INR', signDisplay: 'negative' } as const;
const FORMATS = {
  short: new Intl.NumberFormat('en-US', { ...RUPEES, trailingZeroDisplay: 'stripIfInteger' }),
  exact: new Intl.NumberFormat('en-US', RUPEES),
};
const FIGURE = new Intl.NumberFormat('en-US', { maximumFractionDigits: 2, signDisplay: 'negative' });

/** ₹125,000 and ₹99.50; "exact" writes the paise of a whole amount too. */
export function formatAmount(amount: number, format: keyof typeof FORMATS = 'short'): string {
  return FORMATS[format].format(amount);
}

/** 125,000.5, with at most two decimals. */
export function formatFigure(value: number): string {
  return FIGURE.format(value);
}

@Pipe({ name: 'amount' })
export class AmountPipe implements PipeTransform {
  readonly transform = formatAmount;
}

@Pipe({ name: 'figure' })
export class FigurePipe implements PipeTransform {
  readonly transform = formatFigure;
}
