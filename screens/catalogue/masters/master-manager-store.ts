/*
 * Runs the list and the form for one master type at a time. Opening a type loads its items; the
 * form starts from defaults or from a listed master, and a save either updates that master or
 * creates one. Every successful change goes through reportChange, which reloads the list and the
 * counts before it shows the notice. Updates and deletions carry a version, so that a change made
 * elsewhere can be noticed.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import type { Master, MasterType } from '#common/catalogue/master';
import { MasterClient } from '#screens/shared/clients/master-client';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { masterTypeDefinition } from '#screens/shared/masters/master-type-definitions';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { presentAfterConflict } from '#screens/shared/state/record-conflict';
import { Timer } from '#screens/shared/state/timer';
import { CatalogueRights } from '../shared/catalogue-rights';
import { CheckedForm } from '../shared/checked-form';
import { activationNotice, CORRECT_THE_FIELDS, deletionBox, OPERATION_FAILED } from '../shared/record-messages';
import { MasterCounts } from './master-counts';
import { fieldsOfMaster, MASTER_CHECKS, masterInput, NEW_MASTER_FIELDS } from './master-fields';

const SEARCH_DELAY_MS = 250;
const LIST_LIMIT = 250;

/** The drawer of one master type. It lives as long as the page, so its search text carries from type to type. */
@Injectable()
export class MasterManagerStore {
  private readonly client = inject(MasterClient);
  private readonly boxes = inject(MessageBoxes);
  private readonly counts = inject(MasterCounts);
  private readonly searchTimer = new Timer();
  private readonly listing = new LatestRequest();
  private readonly deleting = new Busy();

  readonly canManage = inject(CatalogueRights).manageMasters;
  readonly feedback = new Feedback();
  readonly saving = new Busy();
  readonly form = new CheckedForm(NEW_MASTER_FIELDS, MASTER_CHECKS);
  readonly visible = signal(false);
  readonly definition = signal(masterTypeDefinition('CATEGORY'));
  readonly items = signal<readonly Master[]>([]);
  /**
   * A full answer is taken as a sign of more: 249 items give false, 250 give true.
   */
  readonly moreExist = computed(() => this.items().length >= LIST_LIMIT);
  readonly searchQuery = signal('');
  readonly showsForm = signal(false);
  /** Null while the form makes a new one. */
  readonly editingMaster = signal<Master | null>(null);
  readonly loading = computed(() => this.listing.pending() || this.deleting.active());

  openManager(masterType: MasterType): Promise<void> {
    if (masterType !== this.definition().type) {
      // Items of the former type must not show under the new heading. Opening the same type again
      // keeps its items in view during the reload.
      this.items.set([]);
    }
    this.definition.set(masterTypeDefinition(masterType));
    this.visible.set(true);
    this.cancelForm();
    return this.loadItems();
  }

  isUnsaved(): boolean {
    return this.visible() && this.showsForm() && this.form.isChanged();
  }

  handleSearch(text: string): void {
    this.searchQuery.set(text);
    // The text changes at once, the read follows after the delay and uses the text that stands by
    // then.
    this.searchTimer.after(SEARCH_DELAY_MS, () => this.loadItems());
  }

  cancelForm(): void {
    this.showsForm.set(false);
    this.feedback.clear();
  }

  startCreate(name = ''): void {
    // One past the highest order among the loaded items, which the search may have narrowed. The 0
    // covers an empty list, where the order becomes 1.
    const displayOrder = Math.max(0, ...this.items().map((master) => master.displayOrder)) + 1;
    this.form.reset({ ...NEW_MASTER_FIELDS, name: name.trim(), displayOrder });
    this.showForm(null);
  }

  startEdit(master: Master): void {
    this.form.reset(fieldsOfMaster(master));
    this.showForm(master);
  }

  async save(): Promise<void> {
    if (!this.canManage() || !this.showsForm()) {
      return;
    }
    if (!this.form.validate()) {
      this.feedback.refuse(CORRECT_THE_FIELDS);
      return;
    }
    this.form.markSent();
    // Kept to tell after the save whether the form still shows what was sent. If another one was
    // opened meanwhile, it stays open.
    const { opened } = this.form;
    await this.saving.run(async () => {
      this.feedback.clear();
      try {
        await this.sendForm();
        await this.reportChange(`${this.definition().singularLabel} saved successfully.`);
        if (this.form.opened === opened) {
          this.showsForm.set(false);
        }
      } catch (failure) {
        console.error('[Master Manager] Save failed.', failure);
        // Comes before the message, so that after a conflict the form already stands on the
        // present record when the failure is shown.
        await this.showPresent(failure);
        this.feedback.fail(failure, OPERATION_FAILED);
      }
    });
  }

  async toggleActive(master: Master): Promise<void> {
    if (this.canManage()) {
      await this.feedback.attempt(OPERATION_FAILED, async () => {
        // The listed copy may be old, so the version is read afresh; if the record is not found,
        // the listed version is sent. The new state is still the opposite of what the list showed:
        // a master seen as active is sent false.
        const { version } = (await this.client.getById(master.id)) ?? master;
        const saved = await this.client.update(master.id, { isActive: !master.isActive }, version);
        await this.reportChange(activationNotice(saved.name, saved.isActive));
      });
    }
  }

  async confirmDelete(master: Master): Promise<void> {
    if (!this.canManage()) {
      return;
    }
    const { singularLabel } = this.definition();
    const question = `Delete "${master.name}"? Deletion is allowed only when it is not used anywhere.`;
    this.feedback.clear();
    if (await this.boxes.confirm(question, deletionBox(`Delete ${singularLabel}`))) {
      await this.deleting.run(() =>
        this.feedback.attempt(OPERATION_FAILED, async () => {
          // Read only after the answer to the question, because the record may change while the
          // box is open.
          const { version } = (await this.client.getById(master.id)) ?? master;
          await this.client.delete(master.id, version);
          await this.reportChange(`${singularLabel} deleted successfully.`);
        }),
      );
    }
  }

  private showForm(master: Master | null): void {
    if (this.canManage()) {
      this.editingMaster.set(master);
      this.showsForm.set(true);
      this.feedback.clear();
    }
  }

  private async sendForm(): Promise<Master> {
    const definition = this.definition();
    const master = this.editingMaster();
    if (master) {
      // Sends the version that the form was filled from, not a fresh one, so that an edit by
      // someone else is not silently overwritten.
      return this.client.update(master.id, masterInput(this.form.values(), definition), master.version);
    }
    const { newId } = this.form;
    // An earlier create may have been stored although its answer was lost. The lookup by the
    // form's new id finds such a record, and its values are then weighed against those of the
    // form.
    const fields = await this.form.takeRepeatedValues(async (id) => {
      const repeated = await this.client.getById(id);
      return repeated && fieldsOfMaster(repeated);
    });
    return this.client.create({ masterType: definition.type, newId, ...masterInput(fields, definition) });
  }

  private async showPresent(failure: unknown): Promise<void> {
    const edited = this.editingMaster();
    const present = edited && (await presentAfterConflict(failure, () => this.client.getById(edited.id)));
    // The user may have opened another master during the read, and that form must not receive this
    // record.
    if (present && this.editingMaster() === edited) {
      // The next save sends this record's version, so it no longer fails on the same conflict.
      this.editingMaster.set(present);
      this.form.rebase(fieldsOfMaster(present));
    }
  }

  /** The success shows even beside a failed reload: the change itself is stored. */
  private async reportChange(notice: string): Promise<void> {
    await this.loadItems();
    // Not awaited: the notice need not wait for the counts of all types.
    void this.counts.loadCounts();
    this.feedback.success.set(notice);
  }

  private loadItems(): Promise<void> {
    const masterType = this.definition().type;
    // Clears only the error, so a success notice outlasts a reload started by a search.
    this.feedback.error.set('');
    return this.listing.run(
      () =>
        this.client.search({ masterType, query: this.searchQuery().trim(), includeInactive: true, limit: LIST_LIMIT }),
      (masters) => this.items.set(masters),
      (failure) => {
        console.error('[Master Manager] Load failed.', failure);
        this.feedback.fail(failure, OPERATION_FAILED);
      },
    );
  }
}
