import { computed, inject, Injectable, signal } from '@angular/core';
import type { ListedLabelTemplate } from '#common/labels/template-records';
import type { BillTemplate } from '#common/templates/template';
import { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';
import { desktopBridge, requireGroup } from '#screens/shared/clients/desktop-bridge';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { failureText } from '#screens/shared/format/failure-text';
import { PrintingSelectionService } from '../context/printing-selection-service';
import { templateStorage } from '../frame/template-storage';
import { billScenarios, billsFor, myLabels, systemLabels } from './template-lists';

@Injectable()
export class TemplatesStore {
  private readonly client = inject(BarcodeCenterClient);
  private readonly selection = inject(PrintingSelectionService);
  private readonly boxes = inject(MessageBoxes);
  private readonly templates = signal<ListedLabelTemplate[]>([]);
  private readonly billTemplates = signal<BillTemplate[]>([]);

  readonly opened = signal(false);
  readonly notice = signal('');
  readonly error = signal('');
  readonly labelTemplates = computed(() => [...systemLabels(this.templates()), ...myLabels(this.templates())]);
  readonly scenarios = computed(() =>
    billScenarios.map((scenario) => ({ ...scenario, bills: billsFor(this.billTemplates(), scenario.role) })),
  );

  async loadAll(): Promise<void> {
    await Promise.all([this.load(), this.loadBills()]);
    this.opened.set(true);
  }

  default(template: ListedLabelTemplate): Promise<void> {
    return this.attempt('Unable to update template.', async () => {
      await this.client.setDefaultTemplate(template.id);
      this.notice.set('Default template updated.');
      await this.load();
    });
  }

  defaultBill({ id }: BillTemplate): Promise<void> {
    return this.attempt('Unable to set default bill template.', async () => {
      await templateStorage().setDefault({ type: 'BILL', id });
      this.notice.set('Default bill template updated.');
      await this.loadBills();
    });
  }

  /** Answers the copy's id, or nothing when it was refused. */
  createDuplicate({ id }: ListedLabelTemplate, name: string, code: string): Promise<string | undefined> {
    this.error.set('');
    return this.attempt('Unable to duplicate template.', async () => {
      const copy = await templateStorage().duplicate({ id, name, code });
      this.selection.setTemplate(copy.id);
      return copy.id;
    });
  }

  createBillDuplicate({ id }: BillTemplate, name: string): Promise<string | undefined> {
    this.error.set('');
    return this.attempt('Unable to duplicate bill template.', async () => {
      const copy = await templateStorage().duplicate({ id, name });
      const scenario = billScenarios.find(({ role }) => copy.type === 'BILL' && role === copy.role);
      this.notice.set(`${copy.name} created in ${scenario?.label ?? 'the same scenario'}.`);
      await this.loadBills();
      return copy.id;
    });
  }

  async deleteLabel({ id, template_name: name, is_default }: ListedLabelTemplate): Promise<void> {
    const consequence = is_default ? ' Labels print with it now, and will print with another template.' : '';
    if (!(await this.boxes.confirm(`Delete ${name}?${consequence}`, { danger: true }))) {
      return;
    }
    this.error.set('');
    await this.attempt('Unable to delete label template.', async () => {
      await this.client.deactivateTemplate(id);
      this.notice.set('Label template deleted.');
      await this.load();
    });
  }

  async deleteBill({ id, name, isDefault }: BillTemplate): Promise<void> {
    const consequence = isDefault ? ' Receipts print with it now, and will print with another template.' : '';
    if (!(await this.boxes.confirm(`Delete ${name}?${consequence}`, { danger: true }))) {
      return;
    }
    this.error.set('');
    await this.attempt('Unable to delete bill template.', async () => {
      await templateStorage().delete(id);
      this.notice.set('Bill template deleted.');
      await this.loadBills();
    });
  }

  importTemplate(): Promise<void> {
    return this.attempt('Unable to import template.', () => this.importFile('LABEL'));
  }

  importBillTemplate(): Promise<void> {
    return this.attempt('Unable to import bill template.', () => this.importFile('BILL'));
  }

  exportTemplate({ id }: ListedLabelTemplate): Promise<void> {
    return this.attempt('Unable to export template.', () => this.exportFile(id, 'Template exported.'));
  }

  exportBillTemplate({ id }: BillTemplate): Promise<void> {
    return this.attempt('Unable to export bill template.', () =>
      this.exportFile(id, 'Template exported successfully.'),
    );
  }

  refreshOrmidaDefaults(): Promise<void> {
    this.error.set('');
    this.notice.set('Checking Ormida defaults…');
    return this.attempt('Unable to refresh Ormida defaults.', async () => {
      const templates = requireGroup('templates', 'Template sync is available only in Ormida Desktop.');
      this.notice.set((await templates.refreshSystem()).message);
      await this.loadAll();
    });
  }

  private load(): Promise<void> {
    this.error.set('');
    return this.attempt('Unable to load templates.', async () => {
      const templates = this.selection.visibleTemplates(await this.client.getTemplates());
      this.templates.set(templates);
      const chosen = templates.find(({ id }) => id === this.selection.selectedTemplateId()) ?? templates[0];
      this.selection.setTemplate(chosen?.id);
    });
  }

  private loadBills(): Promise<void> {
    return this.attempt('Unable to load bill templates.', async () => {
      const listed = (await desktopBridge()?.templates.list('BILL')) ?? [];
      const bills = listed.filter((template) => template.type === 'BILL');
      this.billTemplates.set(bills.filter((bill) => bill.status === 'ACTIVE'));
    });
  }

  private async importFile(type: 'LABEL' | 'BILL'): Promise<void> {
    const { cancelled } = await templateStorage().import(type);
    if (!cancelled) {
      this.notice.set('Template imported successfully.');
      await (type === 'LABEL' ? this.load() : this.loadBills());
    }
  }

  private async exportFile(id: string, notice: string): Promise<void> {
    const { cancelled } = await templateStorage().export(id);
    if (!cancelled) {
      this.notice.set(notice);
    }
  }

  private async attempt<Result>(fallback: string, work: () => Promise<Result>): Promise<Result | undefined> {
    try {
      return await work();
    } catch (failure) {
      this.notice.set('');
      this.error.set(failureText(failure, fallback));
      return undefined;
    }
  }
}
