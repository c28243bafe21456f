import { gs1CheckDigit } from '#common/barcodes/check-digit';
import { encodeEan13 } from '#common/barcodes/ean13-encoder';
import { messageOf } from '#common/failure-text';
import { clamp } from '#common/plain-values';
import type { ReceiptBarcodeType } from '#common/receipts/bill-design';
import { code128BModules, fitsCodeSetB } from './code128.ts';

/** A valid `value` is the one to encode, with its check digit. */
type BarcodeValidation = { valid: true; value: string } | { valid: false; value: string; error: string };

const GS = 0x1d;

export const QUIET_ZONE_MODULES = 10;
/** The most that a printer takes for a character of CODE39 and the gap after it. */
const CODE39_CHARACTER_MODULES = 15;
/** Printers know no module narrower than two dots. */
const NARROWEST_NATIVE_MODULE = 2;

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

/**
 * The symbology and the dots of a module with which a symbol fits the paper: one that is cut at the edge cannot be
 * scanned, and a printer leaves out what is too wide for it. CODE128 holds the same value in less room than CODE39.
 */
export function fittedSymbol(type: ReceiptBarcodeType, value: string, moduleWidth: number, printableWidth: number) {
  if (type === 'CODE39') {
    const widest = Math.floor(printableWidth / (CODE39_CHARACTER_MODULES * (value.length + 2)));
    if (widest >= NARROWEST_NATIVE_MODULE) return { type, moduleWidth: Math.min(moduleWidth, widest) };
  }
  if (type !== 'CODE39' && type !== 'CODE128') return { type, moduleWidth };
  const widest = Math.floor(printableWidth / (code128BModules(value).length + 2 * QUIET_ZONE_MODULES));
  return { type: 'CODE128', moduleWidth: clamp(widest, 1, moduleWidth) } as const;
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
    Buffer.of(GS, 0x77, clamp(Math.round(moduleWidth), NARROWEST_NATIVE_MODULE, 6)),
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
