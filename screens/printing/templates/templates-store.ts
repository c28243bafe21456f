/*
 * Holds the label and bill templates that the page lists and carries out what the user does with
 * them. A typical action runs inside the feedback's attempt: it changes the storage, reads the
 * affected list again and then reports success. The public lists are computed from two private
 * signals, so reading again is enough to update the screen. Deletions ask first. Reading the
 * labels also keeps the shared template selection on a label that is still visible.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import type { ListedLabelTemplate } from '#common/labels/template-records';
import type { BillTemplate } from '#common/templates/template';
import { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';
import { desktopBridge, requireGroup } from '#screens/shared/clients/desktop-bridge';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { Feedback } from '#screens/shared/state/feedback';
import { PrintingSelectionService } from '../context/printing-selection-service';
import { templateStorage } from '../frame/template-storage';
import { billScenarios, billsFor, myLabels, systemLabels } from './template-lists';

/**
 * Not provided in root, so a component has to list it among its providers, as LabelTemplatesPage
 * does.
 */
@Injectable()
export class TemplatesStore {
  private readonly client = inject(BarcodeCenterClient);
  private readonly selection = inject(PrintingSelectionService);
  private readonly boxes = inject(MessageBoxes);
  /**
   * Holds more than the screen shows: labelTemplates picks at most one supplied template for each
   * label stock.
   */
  private readonly templates = signal<ListedLabelTemplate[]>([]);
  private readonly billTemplates = signal<BillTemplate[]>([]);

  readonly opened = signal(false);
  readonly feedback = new Feedback();
  readonly labelTemplates = computed(() => [...systemLabels(this.templates()), ...myLabels(this.templates())]);
  /**
   * Each scenario stays in the list even when it has no bills. A bill whose role is not among the
   * scenarios does not appear.
   */
  readonly scenarios = computed(() =>
    billScenarios.map((scenario) => ({ ...scenario, bills: billsFor(this.billTemplates(), scenario.role) })),
  );

  /**
   * The two lists load side by side under separate attempts, so a failure of one does not hold
   * back the other.
   */
  async loadAll(): Promise<void> {
    await Promise.all([
      this.feedback.attempt('Unable to load templates.', () => this.readLabels()),
      this.feedback.attempt('Unable to load bill templates.', () => this.readBills()),
    ]);
    // Set after a failure too: it says that loading has ended, not that it worked.
    this.opened.set(true);
  }

  async default(template: ListedLabelTemplate): Promise<void> {
    await this.feedback.attempt('Unable to update template.', async () => {
      await this.client.setDefaultTemplate(template.id);
      // The default flag also changes on the template that had it before, so the list is read
      // again. Success is reported last, and a failed reading therefore shows as an error and not
      // as a success.
      await this.readLabels();
      this.feedback.succeed('Default template updated.');
    });
  }

  async defaultBill({ id }: BillTemplate): Promise<void> {
    await this.feedback.attempt('Unable to set default bill template.', async () => {
      await templateStorage().setDefault({ type: 'BILL', id });
      await this.readBills();
      this.feedback.succeed('Default bill template updated.');
    });
  }

  /** Answers the copy's id, or nothing when it was refused. */
  async createDuplicate({ id }: ListedLabelTemplate, name: string, code: string): Promise<string | undefined> {
    // Filled from inside the attempt, which reports a failure instead of throwing it. It stays
    // undefined if the copying fails.
    let copyId: string | undefined;
    await this.feedback.attempt('Unable to duplicate template.', async () => {
      copyId = (await templateStorage().duplicate({ id, name, code })).id;
      // Makes the copy the selected template. The labels are not read again here, since the page
      // goes on to the designer.
      this.selection.setTemplate(copyId);
    });
    return copyId;
  }

  async createBillDuplicate({ id }: BillTemplate, name: string): Promise<string | undefined> {
    let copyId: string | undefined;
    await this.feedback.attempt('Unable to duplicate bill template.', async () => {
      const copy = await templateStorage().duplicate({ id, name });
      // Set before the list is read. If that reading fails, the error is reported but the caller
      // still gets the id of the copy, which does exist.
      copyId = copy.id;
      await this.readBills();
      // The check of the type comes first because a role is compared for bills alone. A copy named
      // Returns with the exchange role gives "Returns created in Exchange Bill."
      const scenario = billScenarios.find(({ role }) => copy.type === 'BILL' && role === copy.role);
      this.feedback.succeed(`${copy.name} created in ${scenario?.label ?? 'the same scenario'}.`);
    });
    return copyId;
  }

  async deleteLabel({ id, template_name: name, is_default }: ListedLabelTemplate): Promise<void> {
    // Begins with a space because it follows the question mark directly. Other templates get the
    // bare question.
    const consequence = is_default ? ' Labels print with it now, and will print with another template.' : '';
    // Asked outside the attempt, so a refusal changes neither the template nor the notice on the
    // screen.
    if (!(await this.boxes.confirm(`Delete ${name}?${consequence}`, { danger: true }))) {
      return;
    }
    await this.feedback.attempt('Unable to delete label template.', async () => {
      await this.client.deactivateTemplate(id);
      // If the deleted label was the selected one, this also moves the selection to another.
      await this.readLabels();
      this.feedback.succeed('Label template deleted.');
    });
  }

  /**
   * Follows the same steps as for a label, but goes through the template storage and has no
   * selection to correct.
   */
  async deleteBill({ id, name, isDefault }: BillTemplate): Promise<void> {
    const consequence = isDefault ? ' Receipts print with it now, and will print with another template.' : '';
    if (!(await this.boxes.confirm(`Delete ${name}?${consequence}`, { danger: true }))) {
      return;
    }
    await this.feedback.attempt('Unable to delete bill template.', async () => {
      await templateStorage().delete(id);
      await this.readBills();
      this.feedback.succeed('Bill template deleted.');
    });
  }

  async importTemplate(): Promise<void> {
    await this.feedback.attempt('Unable to import template.', () => this.importFile('LABEL'));
  }

  async importBillTemplate(): Promise<void> {
    await this.feedback.attempt('Unable to import bill template.', () => this.importFile('BILL'));
  }

  async exportTemplate({ id }: ListedLabelTemplate): Promise<void> {
    await this.feedback.attempt('Unable to export template.', () => this.exportFile(id, 'Template exported.'));
  }

  async exportBillTemplate({ id }: BillTemplate): Promise<void> {
    await this.feedback.attempt('Unable to export bill template.', () =>
      this.exportFile(id, 'Template exported successfully.'),
    );
  }

  async refreshOrmidaDefaults(): Promise<void> {
    await this.feedback.attempt('Unable to refresh Ormida defaults.', async () => {
      // Stands inside the attempt, so that a failure here ends up in the feedback as well.
      const templates = requireGroup('templates', 'Template sync is available only in Ormida Desktop.');
      // A notice for the time of waiting. The returned message or an error takes its place.
      this.feedback.succeed('Checking Ormida defaults…');
      const { message } = await templates.refreshSystem();
      // A refresh may touch both kinds, so both lists are read before the result is announced.
      await Promise.all([this.readLabels(), this.readBills()]);
      this.feedback.succeed(message);
    });
  }

  /**
   * Keeps the selection if the label is still visible and otherwise takes the first one. With a, b
   * and c listed and b selected, losing b selects a. An empty list clears the selection.
   */
  private async readLabels(): Promise<void> {
    const templates = this.selection.visibleTemplates(await this.client.getTemplates());
    this.templates.set(templates);
    const chosen = templates.find(({ id }) => id === this.selection.selectedTemplateId()) ?? templates[0];
    this.selection.setTemplate(chosen?.id);
  }

  private async readBills(): Promise<void> {
    // Outside the desktop program there is no bridge, and the list is empty instead of failing.
    const listed = (await desktopBridge()?.templates.list('BILL')) ?? [];
    // Narrows the type to bills, which the signal requires. Bills that are not active are then
    // dropped.
    const bills = listed.filter((template) => template.type === 'BILL');
    this.billTemplates.set(bills.filter((bill) => bill.status === 'ACTIVE'));
  }

  /**
   * A cancelled import leaves both the lists and the notice alone. Otherwise just the list of the
   * imported type is read again.
   */
  private async importFile(type: 'LABEL' | 'BILL'): Promise<void> {
    const { cancelled } = await templateStorage().import(type);
    if (!cancelled) {
      await (type === 'LABEL' ? this.readLabels() : this.readBills());
      this.feedback.succeed('Template imported successfully.');
    }
  }

  /**
   * The wording differs between labels and bills, so the caller passes it in. Exporting changes no
   * template, so nothing is read again.
   */
  private async exportFile(id: string, notice: string): Promise<void> {
    const { cancelled } = await templateStorage().export(id);
    if (!cancelled) {
      this.feedback.succeed(notice);
    }
  }
}
