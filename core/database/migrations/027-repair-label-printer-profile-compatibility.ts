import type { Database } from 'better-sqlite3';
import type { Migration } from './migration.ts';
import { SQL_RANDOM_ID } from './steps/columns.ts';
import { BOTH_LABEL_PROFILES, LABEL_PROFILE_CODES } from './steps/printer-calibrations.ts';
import { storedObject, storedTexts } from './steps/stored-json.ts';

interface Printer {
  id: string;
  printer_name: string;
  printer_type: string;
  compatible_profiles: string;
  profile_calibrations_json: string;
}

export const migration027RepairLabelPrinterProfileCompatibility: Migration = {
  version: 27,
  name: 'repair-label-printer-profile-compatibility',
  up(database) {
    const printers = database.prepare<[], Printer>('SELECT * FROM printer_profiles WHERE is_active = 1').all();
    const allowBothProfiles = database.prepare('UPDATE printer_profiles SET compatible_profiles = ? WHERE id = ?');
    for (const printer of printers.filter(printsLabels)) {
      allowBothProfiles.run(BOTH_LABEL_PROFILES, printer.id);
    }
    fillMissingDefaultPrinters(database);
  },
};

function printsLabels(printer: Printer): boolean {
  const descriptor = `${printer.printer_name} ${printer.printer_type}`.toLowerCase();
  if (/receipt|bill|80mm|a4|document|pdf/.test(descriptor)) {
    return false;
  }
  const calibrations = storedObject(printer.profile_calibrations_json);
  return (
    storedTexts(printer.compatible_profiles).length > 0 ||
    LABEL_PROFILE_CODES.some((code) => code in calibrations) ||
    /zebra|zd230|label/.test(descriptor)
  );
}

function fillMissingDefaultPrinters(database: Database): void {
  database
    .prepare(
      `WITH preferred AS (
         SELECT id FROM printer_profiles
         WHERE is_active = 1
           AND instr(compatible_profiles, 'APPAREL_35X22') AND instr(compatible_profiles, 'ACCESSORIES_60X12')
         ORDER BY is_default DESC, printer_name LIMIT 1
       )
       INSERT INTO printer_profile_defaults (id, printer_id, label_profile_id, created_at, updated_at)
       SELECT ${SQL_RANDOM_ID}, preferred.id, profile.id, @now, @now
       FROM preferred, label_profiles profile
       WHERE profile.active = 1 AND profile.code IN ('APPAREL_35X22', 'ACCESSORIES_60X12')
         AND profile.id NOT IN (SELECT label_profile_id FROM printer_profile_defaults)`,
    )
    .run({ now: Date.now() });
}
