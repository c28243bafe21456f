import { gs1CheckDigit } from '#common/barcodes/check-digit';
import { encodeEan13 } from '#common/barcodes/ean13-encoder';
import { messageOf } from '#common/failure-text';
import { clamp } from '#common/plain-values';
import type { ReceiptBarcodeType } from '#common/receipts/bill-design';
import { code128BModules, fitsCodeSetB } from './code128.ts';

/** A valid `value` is the one to encode, with its check digit. */
type BarcodeValidation = { valid: true; value: string } | { valid: false; value: string; error: string };

const GS = 0x1d;

export function validateReceiptBarcode(type: ReceiptBarcodeType, text: string): BarcodeValidation {
  const value = text.trim();
  try {
    return { valid: true, value: encodableValue(type, value) };
  } catch (failure) {
    return { valid: false, value, error: messageOf(failure, 'EAN-13 value is invalid.') };
  }
}

/** Undefined for the symbologies that are left to the printer. */
export function barcodeModulesOf(type: ReceiptBarcodeType, value: string): string | undefined {
  if (type === 'EAN13') return encodeEan13(value).modules;
  return type === 'CODE128' ? code128BModules(value) : undefined;
}

/** The commands with which the printer's own generator prints a valid value. */
export function encodeReceiptBarcode(
  type: ReceiptBarcodeType,
  value: string,
  height: number,
  moduleWidth: number,
  showText: boolean,
): Buffer {
  return Buffer.concat([
    Buffer.of(GS, 0x68, clamp(Math.round(height), 1, 255)),
    // Printers know no module narrower than two dots.
    Buffer.of(GS, 0x77, clamp(Math.round(moduleWidth), 2, 6)),
    Buffer.of(GS, 0x48, showText ? 2 : 0),
    Buffer.of(GS, 0x6b),
    symbolData(type, encodableValue(type, value)),
  ]);
}

function symbolData(type: ReceiptBarcodeType, value: string): Buffer {
  const terminated = (symbology: number): Buffer => Buffer.of(symbology, ...Buffer.from(value, 'ascii'), 0);
  if (type === 'EAN13') return terminated(2);
  if (type === 'CODE39') return terminated(4);
  if (type !== 'CODE128') return terminated(3);
  const data = Buffer.from(`{B${value.replaceAll('{', '{{')}`, 'ascii');
  return Buffer.of(73, data.length, ...data);
}

function encodableValue(type: ReceiptBarcodeType, value: string): string {
  switch (type) {
    case 'EAN13':
      return encodeEan13(value).encodedValue;
    case 'CODE128':
      if (!value) throw new Error('CODE128 requires a non-empty value.');
      if (!fitsCodeSetB(value)) throw new Error('CODE128 supports printable ASCII characters only.');
      return value;
    case 'CODE39':
      if (/^[A-Z\d .\-$/+%]+$/.test(value)) return value;
      throw new Error('CODE39 supports uppercase letters, numbers, spaces, and . - $ / + % only.');
    default:
      return completedEan8(value);
  }
}

function completedEan8(value: string): string {
  if (!/^\d{7,8}$/.test(value)) throw new Error('EAN-8 requires a numeric 7/8 digit value.');
  const payload = value.slice(0, 7);
  const completed = `${payload}${gs1CheckDigit(payload)}`;
  if (!completed.startsWith(value)) throw new Error('EAN-8 checksum is invalid.');
  return completed;
}
