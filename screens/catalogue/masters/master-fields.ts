/*
 * Translates between a stored master and the values of its form, and holds the starting values and
 * checks of that form. fieldsOfMaster fills the form; masterInput tidies the checked values and
 * drops what the master type does not support.
 */
import type { Master, MasterChanges } from '#common/catalogue/master';
import { optionalText } from '#common/plain-values';
import type { MasterTypeDefinition } from '#screens/shared/masters/master-type-definitions';
import { type FieldChecks, hasLength, isZeroOrMore } from '../shared/checked-form';

export interface MasterFields {
  name: string;
  description: string;
  shortName: string;
  colorHex: string;
  /**
   * May be null in the form; masterInput then sends 0.
   */
  displayOrder: number | null;
  decimalAllowed: boolean;
  isActive: boolean;
}

export const NEW_MASTER_FIELDS: MasterFields = {
  name: '',
  description: '',
  shortName: '',
  colorHex: '#000000',
  displayOrder: 1,
  decimalAllowed: false,
  isActive: true,
};

export const MASTER_CHECKS: FieldChecks<MasterFields> = {
  name: hasLength(1, 120),
  description: hasLength(0, 500),
  shortName: hasLength(0, 12),
  // Accepts an empty text or # with exactly six hex digits, in either case: "#a1b2c3" passes,
  // "#abc" does not.
  colorHex: (text) => /^(#[\da-f]{6})?$/i.test(text),
  displayOrder: isZeroOrMore,
};

/**
 * The text fields hold no null, so a missing description or short name becomes an empty text.
 */
export function fieldsOfMaster(master: Master): MasterFields {
  return {
    name: master.name,
    description: master.description ?? '',
    shortName: master.shortName ?? '',
    colorHex: master.colorHex ?? NEW_MASTER_FIELDS.colorHex,
    displayOrder: master.displayOrder,
    decimalAllowed: master.decimalAllowed,
    isActive: master.isActive,
  };
}

/**
 * Fields the type does not support go out as null or false, whatever the form holds. The order
 * loses its fraction, so 2.7 is sent as 2, and a color goes out in capitals.
 */
export function masterInput(fields: MasterFields, definition: MasterTypeDefinition): MasterChanges & { name: string } {
  return {
    name: fields.name.trim(),
    description: optionalText(fields.description),
    shortName: definition.supportsShortName ? optionalText(fields.shortName) : null,
    colorHex: definition.supportsColor ? fields.colorHex.toUpperCase() : null,
    displayOrder: Math.trunc(fields.displayOrder ?? 0),
    decimalAllowed: definition.supportsDecimalAllowed && fields.decimalAllowed,
    isActive: fields.isActive,
  };
}
