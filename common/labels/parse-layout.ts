import { isRecord } from '../plain-values.ts';
import { defaultLayout } from './built-in-layouts.ts';
import { isSingleLabel, type LabelProfileCode } from './label-profiles.ts';
import { FIELD_CHOICES, type LabelField, type LabelLayout } from './layout.ts';

/** Older layouts of a single label describe a die-cut tag of two zones with these; it is one plain rectangle now. */
const ZONE_MEMBERS = ['layoutType', 'printZones', 'nonPrintableZones', 'geometry'];

const POSITION_MEMBERS = ['x', 'y'];
const NUMBER_MEMBERS = [
  'width',
  'height',
  'fontWidth',
  'fontHeight',
  'lineLimit',
  'lineSpacing',
  'maxCharacters',
  'moduleWidth',
  'ratio',
  'barcodeHeight',
  'decimalPlaces',
  'currencyGap',
];
const TEXT_MEMBERS = ['id', 'key', 'prefix', 'suffix', 'value'];
const FLAG_MEMBERS = [
  'visible',
  'boldSimulation',
  'reversePrint',
  'barcodeAutoFit',
  'showHumanReadable',
  'useMRP',
  'showDecimals',
];
const CHOICES = new Map<string, readonly unknown[]>(Object.entries(FIELD_CHOICES));

/**
 * Reads a template's stored layout. Layouts also arrive in imported and downloaded files and their members end up in
 * printer commands, so a member that does not hold what it should is dropped and its default applies.
 */
export function parseLayout(value: unknown, profileCode: LabelProfileCode): LabelLayout {
  if (typeof value !== 'string' || value.trim() === '') {
    return defaultLayout(profileCode);
  }
  const stored = parseLayoutJson(value);
  if (!isRecord(stored) || !Array.isArray(stored['fields'])) {
    return defaultLayout(profileCode);
  }
  const members = isSingleLabel(profileCode) ? withoutZones(stored) : stored;
  return { ...members, profileCode, fields: stored['fields'].filter(isRecord).map(readField) };
}

export function withoutZones(layout: Record<string, unknown>): Record<string, unknown> {
  return Object.fromEntries(Object.entries(layout).filter(([name]) => !ZONE_MEMBERS.includes(name)));
}

function parseLayoutJson(text: string): unknown {
  try {
    const parsed: unknown = JSON.parse(text);
    if (parsed !== null) {
      return parsed;
    }
  } catch {
    // Unreadable text gets the same refusal as null.
  }
  throw new Error('Template layout JSON is invalid.');
}

/** A stored field as it prints. */
export function readField(stored: Record<string, unknown>): LabelField {
  const members = Object.entries(stored)
    .map(([name, value]): [string, unknown] => [name, readMember(name, value)])
    .filter(([, value]) => value !== undefined);
  return { key: '', ...Object.fromEntries(members) };
}

function readMember(name: string, value: unknown): unknown {
  if (POSITION_MEMBERS.includes(name)) {
    const position = readNumber(value);
    return position === undefined ? undefined : Math.round(position);
  }
  if (NUMBER_MEMBERS.includes(name)) {
    return readNumber(value);
  }
  if (TEXT_MEMBERS.includes(name)) {
    return typeof value === 'string' || typeof value === 'number' ? String(value) : undefined;
  }
  if (FLAG_MEMBERS.includes(name)) {
    return typeof value === 'boolean' ? value : undefined;
  }
  const choices = CHOICES.get(name);
  return !choices || choices.includes(value) ? value : undefined;
}

function readNumber(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
}
