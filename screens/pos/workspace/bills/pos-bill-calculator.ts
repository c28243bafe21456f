import { roundMoneyWithEpsilon as money } from '#common/money';
import { clamp, sum } from '#common/plain-values';
import type { DiscountType, TaxMode } from '#common/sales/bill';
import type { CartLine, LineAmounts } from './bill-session';

interface BillTotals {
  subtotal: number;
  discountAmount: number;
  taxableAmount: number;
  tax: number;
  roundOff: number;
  grandTotal: number;
}

function calculateLine(quantity: number, rate: number, taxRate: number, taxMode: TaxMode): LineAmounts {
  const lineGross = quantity * rate;
  const isInclusive = taxMode === 'INCLUSIVE';
  const lineTax = isInclusive ? lineGross - lineGross / (1 + taxRate / 100) : (lineGross * taxRate) / 100;
  return { lineGross, lineDiscount: 0, lineTax, lineTotal: isInclusive ? lineGross : lineGross + lineTax };
}

function calculate(lines: readonly CartLine[], type: DiscountType | null = null, value = 0): BillTotals {
  const gross = sum(lines, (line) => line.lineGross);
  const discountAmount = money(Math.min(gross, requestedDiscount(gross, type, value)));
  const keptFraction = gross > 0 ? Math.max(0, (gross - discountAmount) / gross) : 0;
  const taxOf = (taxed: readonly CartLine[]) => money(sum(taxed, (line) => line.lineTax * keptFraction));
  const taxableAmount = money(gross - discountAmount);
  const addedTax = taxOf(lines.filter((line) => line.taxMode === 'EXCLUSIVE'));
  return {
    subtotal: money(gross),
    discountAmount,
    taxableAmount,
    tax: taxOf(lines),
    roundOff: 0,
    grandTotal: money(taxableAmount + addedTax),
  };
}

function requestedDiscount(gross: number, type: DiscountType | null, value: number): number {
  if (type === 'PERCENTAGE') {
    return (gross * clamp(value, 0, 100)) / 100;
  }
  return type === 'FIXED_AMOUNT' ? Math.max(0, value) : 0;
}

function validateDiscount(subtotal: number, type: DiscountType, value: number): string | null {
  if (!Number.isFinite(value) || value < 0) {
    return 'Discount must be zero or more.';
  }
  if (type === 'PERCENTAGE') {
    return value > 100 ? 'Percentage discount cannot exceed 100%.' : null;
  }
  return value > subtotal ? 'Discount cannot exceed the subtotal.' : null;
}

/** The figures of the bill preview, rounded once for the whole bill. What is paid comes from `billedTotal`. */
export const PosBillCalculator = { calculateLine, calculate, validateDiscount, money };
