/*
 * Moves a single template between the program and a file that the user picks. An export asks for a
 * path and writes the portable form of the template there. An import reads the file, brings older
 * shapes into the current one, validates it and gives it the fields of a new shop template.
 * Nothing here adds that template to the store; the caller gets it unchecked and has to do so.
 */
import { randomUUID } from 'node:crypto';
import { readFileSync, statSync } from 'node:fs';
import type { Template, TemplateExportResult, TemplateType } from '#common/templates/template';
import { getPlatform } from '#core/platform/platform';
import { normalizePortableImport } from './older-exports.ts';
import { checkFileSize, toPortable, validatePortable, type PortableTemplate } from './portable-template.ts';
import { newShopFields } from './template-changes.ts';
import type { UncheckedTemplate } from './template-checks.ts';
import { atomicWrite } from './template-store-file.ts';
import type { TemplateStore } from './template-store.ts';

const EXTENSION = 'ormida-template';
const TYPE_NAMES = { LABEL: 'Label', BILL: 'Bill' };

export async function exportToChosenFile(template: Template): Promise<TemplateExportResult> {
  const platform = getPlatform();
  const filePath = await platform.dialogs.chooseSaveFile({
    title: 'Export Template',
    defaultPath: `Ormida-${TYPE_NAMES[template.type]}-${template.name.replace(/[^A-Za-z0-9-]+/g, '-')}.${EXTENSION}`,
    filters: [
      { name: 'Ormida Template', extensions: [EXTENSION, 'json'] },
      { name: 'JSON', extensions: ['json'] },
    ],
  });
  if (!filePath) return { cancelled: true };
  // Throws when the file is not there after the write, so a result with a path means that it
  // exists.
  atomicWrite(filePath, toPortable(template, platform.appVersion));
  return { cancelled: false, filePath };
}

/** Null when the user cancels. */
export async function readChosenFile(expectedType: TemplateType): Promise<PortableTemplate | null> {
  const filePath = await getPlatform().dialogs.chooseFile({
    title: 'Import Template',
    filters: [{ name: 'Ormida Template', extensions: [EXTENSION] }],
  });
  if (!filePath) return null;
  // The size comes from the file system before anything is read, so an oversized file is not
  // loaded into memory.
  checkFileSize(statSync(filePath).size);
  // Older shapes are converted first, because the validation works on the converted form.
  const portable = validatePortable(normalizePortableImport(readJson(filePath), expectedType));
  if (portable.type !== expectedType) {
    throw new Error(
      `This is a ${TYPE_NAMES[portable.type]} template and cannot be imported as a ${TYPE_NAMES[expectedType]} template.`,
    );
  }
  return portable;
}

/** An import is always a new shop template, under a name and a code of its own. */
export function importedTemplate(store: TemplateStore, portable: PortableTemplate): UncheckedTemplate {
  // These fields are spread after those of the file, so the new id and name win over any that the
  // file brought along.
  const fields = { ...newShopFields(), id: randomUUID(), name: uniqueImportedName(store, portable.name.trim()) };
  return portable.type === 'LABEL'
    ? { ...portable, ...fields, code: `IMPORTED_${fields.createdAt}` }
    : { ...portable, ...fields };
}

function readJson(filePath: string): unknown {
  try {
    // With fatal set, bytes that are not UTF-8 throw; without it they would quietly become
    // replacement characters in the template.
    return JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(readFileSync(filePath)));
  } catch (cause) {
    throw new Error('Template file is corrupted or is not valid UTF-8 JSON.', { cause });
  }
}

function uniqueImportedName(store: TemplateStore, name: string): string {
  const taken = new Set(store.templates.map((template) => template.name.toLowerCase()));
  let candidate = name;
  // Names are compared without regard to case. If Bill is taken the result is Bill (Imported), and
  // if that is taken too, Bill (Imported 2).
  for (let attempt = 1; taken.has(candidate.toLowerCase()); attempt += 1) {
    candidate = attempt === 1 ? `${name} (Imported)` : `${name} (Imported ${attempt})`;
  }
  return candidate;
}
