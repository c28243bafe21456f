import fs from 'node:fs';
import type { TemplateType } from '#common/templates/template';
import { queryAll } from '#core/database/connection';
import { LocalTemplateRepository } from '#core/templates/local-template-repository';

/** The name of the default row of each bill role, and of the default label under "LABEL". */
export function defaultRowNames(): Record<string, string> {
  const rows = queryAll<{ role: string; name: string }>(
    `SELECT role, group_concat(name, ' and ') AS name FROM (
       SELECT 'LABEL' AS role, template_name AS name FROM barcode_templates WHERE is_default = 1
       UNION ALL
       SELECT template_role, name FROM receipt_templates WHERE is_default = 1
     ) GROUP BY role`,
  );
  return Object.fromEntries(rows.map(({ role, name }) => [role, name]));
}

/** The store file and both tables, to show that something changed nothing. */
export function storedTemplateState(): object {
  return {
    file: fs.readFileSync(LocalTemplateRepository.getInstance().getPath(), 'utf8'),
    labels: queryAll('SELECT * FROM barcode_templates'),
    bills: queryAll('SELECT * FROM receipt_templates'),
  };
}

/** The text of a valid portable template file, with some members of its template replaced. */
export function portableFile(templateType: TemplateType, members: object = {}): string {
  const ofType =
    templateType === 'LABEL' ? { width: 35, height: 22, labelProfile: 'APPAREL_35X22' } : { paperSize: '80MM' };
  const template = { name: 'From a file', designVersion: 1, design: { total: true }, ...ofType, ...members };
  return JSON.stringify({ format: 'ORMIDA_TEMPLATE', formatVersion: 1, templateType, template });
}
