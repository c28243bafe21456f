/*
 * Takes a template from the cloud catalogue into the store. The payload is normalised, validated
 * and stamped with the catalogue entry's identity before the store is touched, so a refused
 * payload changes nothing. An earlier template of the same cloud id lends its id and creation time
 * to the new one. Default ids and flags are settled last.
 */
import { purposeOfRole, resolveBillRole, type Template } from '#common/templates/template';
import { cloudBillRole, type CatalogEntry } from './catalog-entry.ts';
import { normalizePortableImport } from './older-exports.ts';
import { validatePortable } from './portable-template.ts';
import { findLabelProfileId } from './projection.ts';
import { checkedTemplate } from './template-checks.ts';
import {
  assignBillRoleInStore,
  findSystemByCloudId,
  findTemplate,
  putTemplate,
  refreshBillFlags,
  refreshLabelFlags,
  type TemplateStore,
} from './template-store.ts';

/** Stores a downloaded file as a supplied template, which retires the earlier ones of its catalogue role. */
export function storeDownloadedTemplate(
  store: TemplateStore,
  entry: CatalogEntry,
  payload: unknown,
): 'DOWNLOADED' | 'UPDATED' {
  const replaced = findSystemByCloudId(store, entry.id);
  const template = suppliedTemplate(entry, payload, replaced);
  // Such a label would get no row, and as the default it would stop every label print.
  if (template.type === 'LABEL' && !findLabelProfileId(template.labelProfile)) {
    throw new Error('Label profile is invalid.');
  }
  // Retiring comes before the new template is put in, which has the same source and role and would
  // otherwise be set inactive with the others.
  for (const other of store.templates) {
    if (other.source === 'SYSTEM' && other.cloudTemplateRole === entry.templateRole) other.status = 'INACTIVE';
  }
  putTemplate(store, template);
  offerAsDefault(store, template);
  // The template arrives with isDefault false, so the flags are refreshed only after the default
  // ids are decided.
  refreshLabelFlags(store);
  refreshBillFlags(store);
  return replaced ? 'UPDATED' : 'DOWNLOADED';
}

function suppliedTemplate(entry: CatalogEntry, payload: unknown, replaced: Template | undefined): Template {
  const portable = validatePortable(normalizePortableImport(payload, entry.templateType));
  if (portable.type !== entry.templateType) throw new Error('Cloud template type does not match the catalog entry.');
  // An entry id such as std/bill 2 becomes std_bill_2.
  const safeId = entry.id.replace(/[^A-Za-z0-9_-]/g, '_');
  const now = Date.now();
  // These are spread over the portable members, so the catalogue decides on id, source and status
  // whatever the file says. Reusing the replaced id keeps a default that points at it valid.
  const fields = {
    id: replaced?.id ?? `ORMIDA_DEFAULT_${safeId}`,
    source: 'SYSTEM',
    name: entry.name,
    version: entry.version,
    status: 'ACTIVE',
    isDefault: false,
    createdAt: replaced?.createdAt ?? now,
    updatedAt: entry.updatedAt ?? now,
    syncStatus: 'SYNCED',
    cloudTemplateId: entry.id,
    cloudVersion: entry.version,
    cloudTemplateRole: entry.templateRole,
    isSystemTemplate: true,
  } as const;
  if (portable.type === 'LABEL') {
    return checkedTemplate({ ...portable, ...fields, code: portable.code || `ORMIDA_${safeId}` });
  }
  const role = cloudBillRole(entry.templateRole);
  return checkedTemplate({ ...portable, ...fields, role, purpose: purposeOfRole(role) });
}

/** A default that the shop made itself is never replaced. */
function offerAsDefault(store: TemplateStore, template: Template): void {
  // A default id that is unset or finds no template counts as open too, since undefined is not
  // SHOP.
  const isOpen = (defaultId: string | undefined): boolean => findTemplate(store, defaultId)?.source !== 'SHOP';
  if (template.type === 'LABEL') {
    if (isOpen(store.defaults.LABEL)) store.defaults.LABEL = template.id;
    return;
  }
  const role = resolveBillRole(template);
  if (isOpen(store.billRoleDefaults?.[role])) assignBillRoleInStore(store, template.id, role);
}
