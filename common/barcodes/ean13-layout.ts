import { encodeEan13 } from './ean13-encoder.ts';

type Ean13TextWeight = 'NORMAL' | 'BOLD';

interface Ean13LayoutOptions {
  moduleWidth: number;
  barHeight: number;
  textGap: number;
  textHeight: number;
  textWeight?: Ean13TextWeight;
  maxWidth?: number;
}

interface Ean13Bar {
  x: number;
  width: number;
  height: number;
  guard: boolean;
}

interface Ean13DigitGroup {
  text: string;
  x: number;
  width: number;
  align: 'RIGHT' | 'CENTER';
}

/** A symbol placed for drawing. Sizes are whole numbers in the caller's unit, measured from the top left corner. */
export interface Ean13Layout {
  encodedValue: string;
  modules: string;
  moduleWidth: number;
  quietZoneModules: number;
  barHeight: number;
  guardBarHeight: number;
  textGap: number;
  textHeight: number;
  textPadding: number;
  textWeight: Ean13TextWeight;
  width: number;
  height: number;
  bars: Ean13Bar[];
  digits: Ean13DigitGroup[];
}

export const EAN13_QUIET_MODULES = 10;

/** The 95 modules of the symbol and a quiet zone on each side. */
export const EAN13_TOTAL_MODULES = 95 + 2 * EAN13_QUIET_MODULES;

export function createEan13Layout(value: string, options: Ean13LayoutOptions): Ean13Layout {
  const { encodedValue, modules } = encodeEan13(value);
  const moduleWidth = fittingModuleWidth(options);
  const barHeight = Math.max(12, Math.round(options.barHeight));
  const textGap = Math.max(0, Math.round(options.textGap));
  const textHeight = Math.max(8, Math.round(options.textHeight));
  const textPadding = Math.max(3, Math.ceil(textHeight * 0.25));
  const guardBarHeight = barHeight + Math.max(4, Math.round(textHeight * 0.45));
  const bars = darkModuleIndexes(modules).map((index) => ({
    x: (EAN13_QUIET_MODULES + index) * moduleWidth,
    width: moduleWidth,
    height: isGuardModule(index) ? guardBarHeight : barHeight,
    guard: isGuardModule(index),
  }));

  return {
    encodedValue,
    modules,
    moduleWidth,
    quietZoneModules: EAN13_QUIET_MODULES,
    barHeight,
    guardBarHeight,
    textGap,
    textHeight,
    textPadding,
    textWeight: options.textWeight ?? 'NORMAL',
    width: EAN13_TOTAL_MODULES * moduleWidth,
    height: Math.max(guardBarHeight, barHeight + textGap + textHeight + 2 * textPadding),
    bars,
    digits: digitGroups(encodedValue, moduleWidth),
  };
}

function fittingModuleWidth({ moduleWidth, maxWidth = Infinity }: Ean13LayoutOptions): number {
  return Math.max(1, Math.min(Math.round(moduleWidth), Math.floor(maxWidth / EAN13_TOTAL_MODULES)));
}

function darkModuleIndexes(modules: string): number[] {
  return Array.from(modules.matchAll(/1/g), (match) => match.index);
}

export function isGuardModule(index: number): boolean {
  return index < 3 || (index >= 45 && index <= 49) || index >= 92;
}

function digitGroups(encodedValue: string, moduleWidth: number): Ean13DigitGroup[] {
  const halfWidth = 42 * moduleWidth;
  return [
    {
      text: encodedValue.slice(0, 1),
      x: 0,
      width: EAN13_QUIET_MODULES * moduleWidth,
      align: 'RIGHT',
    },
    {
      text: encodedValue.slice(1, 7),
      x: 13 * moduleWidth,
      width: halfWidth,
      align: 'CENTER',
    },
    {
      text: encodedValue.slice(7),
      x: 60 * moduleWidth,
      width: halfWidth,
      align: 'CENTER',
    },
  ];
}
