import { clamp } from '../plain-values.ts';

export const MILLIMETRES_PER_INCH = 25.4;

/** How far a calibration may shift the print, either way. */
export const MAX_OFFSET_DOTS = 200;

/** Whether a printer could have this resolution. A label at a far higher one takes minutes to draw. */
export function isPrinterDpi(dpi: number): boolean {
  return dpi >= 100 && dpi <= 1200;
}

/** Whole printer dots; halves round toward positive infinity. */
export function mmToDots(millimetres: number, dpi: number): number {
  // Adding 0 turns the -0 of a tiny negative length into 0.
  return Math.round((millimetres * dpi) / MILLIMETRES_PER_INCH) + 0;
}

/** Rounds to a whole number and holds it within the range. */
export function roundWithin(value: number, lowest: number, highest: number): number {
  return clamp(Math.round(value), lowest, highest);
}
