/*
 * Loads and saves the bill designs that are kept as JSON in the template tables. Lookups go by
 * role to the active default template, and the standard design has two further places to fall back
 * on. Saving the standard design writes the settings row, then the default template, and finally
 * passes the design to the template repository. Each design read for use goes through parseDesign.
 */
import { isDeepStrictEqual } from 'node:util';
import { isRecord, parseJson } from '#common/plain-values';
import type { BillDesign } from '#common/receipts/bill-design';
import type { BillPurpose, BillRole } from '#common/templates/template';
import { queryOne, queryValue, updateRow } from '#core/database/connection';
import { LocalTemplateRepository } from '#core/templates/local-template-repository';
import { STANDARD_BILL_ID } from '#core/templates/template-store';

interface DefaultTemplateRow {
  id: string;
  name: string;
  purpose: BillPurpose;
  settings_json: string;
}

/**
 * Undefined means that the role has no active default, which leaves the choice of a substitute to
 * the caller; a stored design that is not an object throws instead.
 */
export function findRoleDesign(role: BillRole): BillDesign | undefined {
  const row = findDefaultTemplate(role);
  return row && parseDesign(row.settings_json);
}

export function readStandardDesign(): BillDesign {
  // The order matters: the default of the role wins, then the template with the standard id if it
  // is active, then the single settings row.
  const json =
    findDefaultTemplate('STANDARD_COMBINED')?.settings_json ??
    queryValue<string>('SELECT settings_json FROM receipt_templates WHERE id = ? AND is_active = 1', [
      STANDARD_BILL_ID,
    ]) ??
    queryValue<string>('SELECT settings_json FROM receipt_template_settings WHERE id = 1');
  if (json === undefined) {
    throw new Error('The Standard receipt template is missing. Restore the Standard Template in Printing settings.');
  }
  return parseDesign(json);
}

/** Runs last in the caller's transaction, so that a refusal of the template store undoes every row. */
export function writeStandardDesign(design: BillDesign, now: number): void {
  // The settings row is updated before the template is looked up, so the throw below relies on the
  // caller's rollback to undo it.
  const changes = { settings_json: JSON.stringify(design), updated_at: now };
  updateRow('receipt_template_settings', 1, changes);
  const standard = findDefaultTemplate('STANDARD_COMBINED');
  if (!standard) throw new Error('The active Sales Bill receipt template could not be saved.');

  const templates = LocalTemplateRepository.getInstance();
  // A shop that prints with a read-only bill must still be able to save its printers.
  const isUnchanged = isDeepStrictEqual(parseJson(changes.settings_json), parseJson(standard.settings_json));
  // Both sides were parsed from JSON, so key order and dropped undefined values do not count as a
  // change. The settings row has been written by now even when this returns early.
  if (isUnchanged && templates.isReadOnlyBill(standard.id)) return;

  updateRow('receipt_templates', standard.id, changes);
  templates.makeBuiltInBillEditable(standard.id);
  templates.syncBill(standard.id, standard.name, standard.purpose, design, true);
}

/**
 * Should several active defaults share a role, the most recently updated one is taken.
 */
function findDefaultTemplate(role: BillRole): DefaultTemplateRow | undefined {
  return queryOne<DefaultTemplateRow>(
    `SELECT id, name, purpose, settings_json FROM receipt_templates
     WHERE template_role = ? AND is_default = 1 AND is_active = 1
     ORDER BY updated_at DESC
     LIMIT 1`,
    [role],
  );
}

/**
 * Only the outer shape is checked: an array or a plain value may not pass as a design, but single
 * fields are not verified.
 */
function parseDesign(json: string): BillDesign {
  const design = parseJson(json);
  if (!isRecord(design)) throw new Error('Template design is invalid.');
  return design;
}
