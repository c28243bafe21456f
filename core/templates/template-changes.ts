/*
 * Applies the shop's changes to the templates of a store: saving, copying, renaming, redesigning,
 * retiring and choosing defaults. The functions work directly on the store object passed in and
 * write to no database or file themselves, so keeping the result is up to the caller. Edits of a
 * single template refuse those with the source SYSTEM, and stampChange marks the ones made in
 * place. Changes that can take a bill role's default away run inside keepingRolesServed, which
 * finds a successor or throws.
 */
import { randomUUID } from 'node:crypto';
import {
  purposeOfRole,
  resolveBillRole,
  type BillRole,
  type BillTemplate,
  type Template,
  type TemplateType,
} from '#common/templates/template';
import { isMadeByShop, restoreStandardBill } from './supplied-templates.ts';
import { checkDesign, checkedTemplate, checkName, type UncheckedTemplate } from './template-checks.ts';
import {
  activeTemplatesOf,
  assignBillRoleInStore,
  ensureFallbacks,
  fillVacantRoles,
  findActiveBill,
  findTemplate,
  putTemplate,
  refreshLabelFlags,
  vacantRoles,
  withoutDefaults,
  type TemplateStore,
} from './template-store.ts';

/** The fields with which a template begins its life as the shop's own. */
export function newShopFields() {
  // One reading of the clock serves both times, so a new template starts with them equal.
  const now = Date.now();
  return {
    source: 'SHOP',
    version: 1,
    status: 'ACTIVE',
    isDefault: false,
    createdAt: now,
    updatedAt: now,
    syncStatus: 'PENDING',
    isSystemTemplate: false,
  } as const;
}

export function saveShopTemplate(store: TemplateStore, input: UncheckedTemplate, shopId?: string): Template {
  // The check limits the nesting depth, so it must run before the clone, which could overflow the
  // stack on a very deep design. The clone keeps the assignments and deletions below away from the
  // caller's object.
  const template = structuredClone(checkedTemplate(input));
  const stored = findTemplate(store, template.id);
  if (stored?.source === 'SYSTEM') {
    throw new Error('Ormida SYSTEM templates are read-only. Create a customized copy instead.');
  }
  template.source = 'SHOP';
  template.shopId ??= shopId;
  // For a known id the stored version counts, not the one passed in: stored 4 becomes 5. A new
  // template keeps its own version but starts at 1 or above, so 0 becomes 1 and 3 stays 3.
  template.version = stored ? stored.version + 1 : Math.max(1, template.version);
  template.createdAt = stored?.createdAt ?? template.createdAt;
  template.updatedAt = Date.now();
  template.syncStatus = 'PENDING';
  template.isSystemTemplate = false;
  // The saved template gives up its link to a cloud template, even if the input or a copied
  // original still carried one.
  delete template.cloudTemplateId;
  delete template.cloudVersion;
  delete template.cloudTemplateRole;
  putTemplate(store, template);
  return template;
}

/** A copy of a stored template under a new id and a free name, ready to be saved. */
export function copyOfTemplate(store: TemplateStore, id: string, name: string, code: string): Template {
  const original = requireTemplate(store, id);
  // The order of the spreads matters: the new shop fields replace the original's source, version
  // and times, and the later status line brings back the original's status, so a copy of an
  // inactive template is inactive. The copy is shallow and shares its design with the original
  // until saveShopTemplate clones it. It is not in the store yet.
  const copy: Template = {
    ...original,
    ...newShopFields(),
    id: randomUUID(),
    shopId: undefined,
    name: name.trim() || `${original.name} - Copy`,
    status: original.status,
  };
  requireFreeName(store, copy, copy.name);
  if (original.source === 'SYSTEM') {
    copy.basedOnTemplateId = original.id;
    copy.basedOnVersion = original.version;
  }
  if (copy.type === 'LABEL' && code) copy.code = code.trim();
  return copy;
}

export function chooseDefault(store: TemplateStore, type: TemplateType, id: string): void {
  const template = activeTemplatesOf(store, type).find((candidate) => candidate.id === id);
  if (!template) throw new Error('Active template not found.');
  if (template.type === 'BILL') {
    // A bill becomes the default for its own role only, while labels have a single default for the
    // whole type.
    assignBillRoleInStore(store, id, resolveBillRole(template));
  } else {
    store.defaults.LABEL = id;
    refreshLabelFlags(store);
  }
}

export function changeBillRole(store: TemplateStore, id: string, role: BillRole): BillTemplate {
  const bill = requireActiveBill(store, id);
  if (bill.source === 'SYSTEM') {
    throw new Error('Ormida default templates are read-only. Duplicate the template before changing its scenario.');
  }
  // Moving the bill can leave its former role without a default, which is why the move is wrapped.
  // Role and purpose are set together so that they match.
  keepingRolesServed(store, () => {
    assignBillRoleInStore(store, id, role);
    bill.role = role;
    bill.purpose = purposeOfRole(role);
  });
  return stampChange(bill);
}

export function renameTemplate(store: TemplateStore, id: string, name: string): Template {
  const template = findTemplate(store, id);
  // An unknown id gives undefined here, so it fails with the same message as an inactive template.
  if (template?.status !== 'ACTIVE') throw new Error('Active template not found.');
  if (template.source === 'SYSTEM') throw new Error('Ormida SYSTEM templates cannot be renamed.');
  const trimmedName = name.trim();
  if (!trimmedName) throw new Error('Template name is required.');
  requireFreeName(store, template, trimmedName);
  checkName(trimmedName);
  template.name = trimmedName;
  return stampChange(template);
}

export function redesignBill(store: TemplateStore, id: string, design: unknown): BillTemplate {
  const bill = requireActiveBill(store, id);
  if (bill.source === 'SYSTEM') throw new Error('The Standard Template is read-only. Duplicate it before redesigning.');
  checkDesign(design);
  // The clone keeps later changes to the caller's object out of the store.
  bill.design = structuredClone(design);
  return stampChange(bill);
}

export function deactivateTemplate(store: TemplateStore, id: string): void {
  const template = requireTemplate(store, id);
  if (template.source === 'SYSTEM') throw new Error('Ormida SYSTEM templates cannot be deleted.');
  keepingRolesServed(store, () => {
    // The template stays in the store and is only marked inactive. Every default that points to it
    // is dropped, and its roles are filled again once this callback ends.
    template.status = 'INACTIVE';
    stampChange(template);
    dropDefaults(store, (defaultId) => defaultId === id);
  });
}

function dropDefaults(store: TemplateStore, isDropped: (id: string | undefined) => boolean): void {
  store.defaults = withoutDefaults(store.defaults, isDropped);
  // A store without a role map stays without one.
  store.billRoleDefaults &&= withoutDefaults(store.billRoleDefaults, isDropped);
}

/** A role that the change leaves without its default passes to another bill. With none to take it, the change fails. */
function keepingRolesServed(store: TemplateStore, change: () => void): void {
  // Roles that were vacant beforehand are not held against the change. If only EXCHANGE_RECEIPT
  // was vacant before and still is, the change passes; if BILL_UNPAID joins it and no bill can
  // take it, the change fails. The test comes after the change and nothing is undone here, so a
  // caller that catches the error must not keep this store.
  const vacantBefore = vacantRoles(store);
  change();
  fillVacantRoles(store);
  if (vacantRoles(store).some((role) => !vacantBefore.includes(role))) {
    throw new Error('This is the only template for its kind of bill. Duplicate or import another one first.');
  }
}

/** Removes for good what the shop made of these types, and answers it. */
export function removeShopTemplates(store: TemplateStore, types: readonly TemplateType[]): Template[] {
  // The list is fixed before the store is filtered, because the filter, the defaults and the
  // result all depend on it. Built-in bills that the shop never changed are not in it.
  const removed = store.templates.filter((template) => types.includes(template.type) && isMadeByShop(template));
  const isRemoved = (id: string | undefined): boolean => removed.some((template) => template.id === id);
  store.templates = store.templates.filter(({ id }) => !isRemoved(id));
  dropDefaults(store, isRemoved);
  // The standard bill has to be back before the vacant roles are filled, so that it can be
  // considered for them. Unlike keepingRolesServed, this path does not throw when a role stays
  // vacant.
  restoreStandardBill(store);
  fillVacantRoles(store);
  ensureFallbacks(store);
  return removed;
}

export function requireTemplate(store: TemplateStore, id: string): Template {
  const template = findTemplate(store, id);
  if (!template) throw new Error('Template not found.');
  return template;
}

function requireActiveBill(store: TemplateStore, id: string): BillTemplate {
  const bill = findActiveBill(store, id);
  if (!bill) throw new Error('Active bill template not found.');
  return bill;
}

/**
 * Only active templates of the same type count, and letter case is ignored, so a stored " Tea "
 * blocks "tea". The template's own id is left out, which allows a rename that changes nothing but
 * the case. Only the stored names are trimmed here, so the name passed in should already be.
 */
function requireFreeName(store: TemplateStore, template: Template, name: string): void {
  const isTaken = activeTemplatesOf(store, template.type).some(
    (other) => other.id !== template.id && other.name.trim().toLowerCase() === name.toLowerCase(),
  );
  if (isTaken) throw new Error('A template with this name already exists.');
}

/**
 * Call this once for each change, since every call raises the version. The new time also makes
 * isMadeByShop count a built-in bill with the source SHOP as the shop's own, as soon as it differs
 * from createdAt.
 */
function stampChange<Changed extends Template>(template: Changed): Changed {
  template.version += 1;
  template.updatedAt = Date.now();
  template.syncStatus = 'PENDING';
  return template;
}
