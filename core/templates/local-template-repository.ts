import { parseJson } from '#common/plain-values';
import type { LabelTemplateRow } from '#common/templates/label-template-row';
import type {
  BillPurpose,
  BillRole,
  BillTemplate,
  LabelTemplate,
  Template,
  TemplateDesign,
  TemplateExportResult,
  TemplateImportResult,
  TemplateOf,
  TemplateType,
} from '#common/templates/template';
import { queryOne, transaction } from '#core/database/connection';
import { log } from '#core/logging/log';
import { InstallationIdentityStore } from '#core/platform/installation-identity-store';
import { userDataPath } from '#core/platform/platform';
import { singleInstance } from '#core/platform/single-instance';
import type { CatalogEntry } from './catalog-entry.ts';
import { storeDownloadedTemplate } from './downloaded-template.ts';
import { deleteTemplateRow, projectToBusinessDatabase, projectWithFreshDefaults } from './projection.ts';
import { deleteRetiredRows, isBuiltInBillId, isMadeByShop, reconcileSuppliedTemplates } from './supplied-templates.ts';
import { takeOverDatabaseTemplates } from './take-over.ts';
import {
  changeBillRole,
  chooseDefault,
  copyOfTemplate,
  deactivateTemplate,
  newShopFields,
  redesignBill,
  removeShopTemplates,
  renameTemplate,
  requireTemplate,
  saveShopTemplate,
} from './template-changes.ts';
import { checkDesign } from './template-checks.ts';
import { labelFromRow } from './template-rows.ts';
import { TemplateStoreFile } from './template-store-file.ts';
import {
  findBill,
  findBillRoleDefault,
  findLabelDefault,
  findSystemByCloudId,
  findTemplate,
  preferCustomizedBillDefaults,
  templatesOf,
} from './template-store.ts';
import { exportToChosenFile, importedTemplate, readChosenFile } from './template-transfer.ts';

/**
 * The master copy of this computer's label and bill templates. Printing reads them from the database, but a change
 * writes the store file alone unless it says otherwise: its caller writes the row or restores the projection.
 */
export class LocalTemplateRepository {
  private readonly file = new TemplateStoreFile(userDataPath('configuration', 'templates', 'templates.json'));

  static getInstance(): LocalTemplateRepository {
    return singleInstance(LocalTemplateRepository);
  }

  getPath(): string {
    return this.file.path;
  }

  list<Type extends TemplateType>(type: Type): TemplateOf<Type>[];
  list(type?: TemplateType): Template[];
  list(type?: TemplateType): Template[] {
    const store = this.file.read();
    return type ? templatesOf(store, type) : store.templates;
  }

  get(id: string): Template | null {
    return findTemplate(this.file.read(), id) ?? null;
  }

  getDefault(type: 'LABEL'): LabelTemplate | null;
  getDefault(type: TemplateType): Template | null;
  getDefault(type: TemplateType): Template | null {
    if (type === 'BILL') return this.getBillRoleDefault('STANDARD_COMBINED');
    return findLabelDefault(this.file.read()) ?? null;
  }

  getBillRoleDefault(role: BillRole): BillTemplate | null {
    return findBillRoleDefault(this.file.read(), role) ?? null;
  }

  /** A bill template becomes the default of its own role. */
  setDefault(type: TemplateType, id: string): void {
    this.takeOverLabel(id);
    this.file.update((store) => {
      chooseDefault(store, type, id);
    });
  }

  assignBillRole(id: string, role: BillRole): BillTemplate {
    return this.file.update((store) => changeBillRole(store, id, role));
  }

  rename(id: string, name: string): Template {
    return this.file.update((store) => renameTemplate(store, id, name));
  }

  updateBillDesign(id: string, design: TemplateDesign): BillTemplate {
    return this.file.update((store) => redesignBill(store, id, design));
  }

  save(template: Template): Template {
    return this.file.update((store) => saveShopTemplate(store, template, currentShopId()));
  }

  duplicate(id: string, name = '', code = ''): Template {
    this.takeOverLabel(id);
    return this.save(copyOfTemplate(this.file.read(), id, name, code));
  }

  /** Marks the template inactive. */
  delete(id: string): void {
    this.takeOverLabel(id);
    this.file.update((store) => {
      deactivateTemplate(store, id);
    });
  }

  async exportTemplate(id: string): Promise<TemplateExportResult> {
    this.takeOverLabel(id);
    return await exportToChosenFile(requireTemplate(this.file.read(), id));
  }

  async importTemplate(expectedType: TemplateType): Promise<TemplateImportResult> {
    const portable = await readChosenFile(expectedType);
    if (!portable) return { cancelled: true };
    const template = this.file.update((store) =>
      saveShopTemplate(store, importedTemplate(store, portable), currentShopId()),
    );
    return { cancelled: false, template };
  }

  /** Follows a row that the label service has written itself. */
  syncLabelRow(row: LabelTemplateRow): void {
    const layout = parseJson(row.layout_json);
    if (layout !== undefined) checkDesign(layout);
    this.save({ ...labelFromRow(row), version: 1 });
  }

  /**
   * Follows a design that the printing configuration has written itself. Of the stored record only the role is kept:
   * the templates page lists bills by it.
   */
  syncBill(id: string, name: string, purpose: BillPurpose, design: TemplateDesign, isDefault: boolean): void {
    const role = findBill(this.file.read(), id)?.role;
    this.save({ ...newShopFields(), id, type: 'BILL', name, paperSize: '80MM', purpose, role, design, isDefault });
    if (isDefault) this.setDefault('BILL', id);
  }

  /** Makes a supplied built-in bill the shop's own, so that its design can be saved. */
  makeBuiltInBillEditable(id: string): void {
    if (!isBuiltInBillId(id) || this.get(id)?.source !== 'SYSTEM') return;
    this.file.update((store) => {
      const bill = findBill(store, id);
      if (bill) Object.assign(bill, { source: 'SHOP', shopId: currentShopId(), syncStatus: 'PENDING' });
    });
  }

  /** Whether a bill is supplied and stays so even after `makeBuiltInBillEditable`. */
  isReadOnlyBill(id: string): boolean {
    return !isBuiltInBillId(id) && this.get(id)?.source === 'SYSTEM';
  }

  holdsCurrentVersion(entry: CatalogEntry): boolean {
    return (findSystemByCloudId(this.file.read(), entry.id)?.cloudVersion ?? 0) >= entry.version;
  }

  /** Stores and projects a download, unless another sync has stored it in the meantime. */
  syncCloudSystemTemplate(entry: CatalogEntry, payload: unknown): 'DOWNLOADED' | 'UPDATED' | 'SKIPPED' {
    if (this.holdsCurrentVersion(entry)) return 'SKIPPED';
    const outcome = this.file.update((store) => storeDownloadedTemplate(store, entry, payload));
    this.restoreBusinessProjection();
    return outcome;
  }

  countShopTemplates(type: TemplateType): number {
    return this.list(type).filter(isMadeByShop).length;
  }

  /** Removes what the shop made from the store and the database. The built-in bills that it had changed come back. */
  eraseShopTemplates(types: readonly TemplateType[]): number {
    const removed = this.file.update((store) => removeShopTemplates(store, types));
    transaction(() => removed.forEach(deleteTemplateRow));
    this.ensureBillRoleTemplates();
    return removed.length;
  }

  restoreBusinessProjection(): void {
    projectWithFreshDefaults(this.file.read());
  }

  /** Runs at every database opening, after the migrations. */
  reconcileWithDatabase(): void {
    this.migrateFromBusinessDatabase();
    this.ensureBillRoleTemplates();
  }

  /** A label design that came with another computer's backup is in the database alone until it is used. */
  private takeOverLabel(id: string): void {
    const row = this.get(id)
      ? undefined
      : queryOne<LabelTemplateRow>('SELECT * FROM barcode_templates WHERE id = ?', [id]);
    if (row) this.file.update((store) => store.templates.push(labelFromRow(row, currentShopId())));
  }

  private migrateFromBusinessDatabase(): void {
    const taken = this.file.update((store) => {
      const counts = store.migratedFromBusinessDb ? null : takeOverDatabaseTemplates(store, currentShopId());
      preferCustomizedBillDefaults(store);
      return counts;
    });
    projectToBusinessDatabase(this.file.read());
    if (!taken) return;
    const { labels, bills } = taken;
    log.info(`[Templates] Migrated ${labels} label and ${bills} bill templates to ${this.getPath()}`);
  }

  private ensureBillRoleTemplates(): void {
    deleteRetiredRows();
    this.file.update(reconcileSuppliedTemplates);
    this.restoreBusinessProjection();
  }
}

function currentShopId(): string | undefined {
  return InstallationIdentityStore.getInstance().getIdentity()?.shopId;
}
