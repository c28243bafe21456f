import { inject, Injectable, signal } from '@angular/core';
import type { Supplier } from '#common/catalogue/supplier';
import { roundMoney } from '#common/money';
import { SupplierClient } from '#screens/shared/clients/supplier-client';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { presentAfterConflict } from '#screens/shared/state/record-conflict';
import { CheckedForm } from '../shared/checked-form';
import { CORRECT_THE_FIELDS } from '../shared/record-messages';
import { fieldsOfSupplier, SUPPLIER_CHECKS, supplierInput } from './supplier-fields';

@Injectable()
export class SupplierFormStore {
  private readonly client = inject(SupplierClient);

  private saved = false;

  readonly feedback = new Feedback();
  readonly loadFeedback = new Feedback();
  readonly loading = new Busy();
  readonly saving = new Busy();
  readonly form = new CheckedForm(fieldsOfSupplier(null), SUPPLIER_CHECKS);
  /** The supplier being edited. */
  readonly supplier = signal<Supplier | null>(null);

  async load(id: string): Promise<void> {
    await this.loading.run(() =>
      this.loadFeedback.attempt('Unable to load supplier.', async () => {
        const supplier = await this.client.getById(id);
        this.supplier.set(supplier);
        this.form.reset(fieldsOfSupplier(supplier));
        if (!supplier) {
          this.loadFeedback.refuse('The selected supplier could not be found.');
        }
      }),
    );
  }

  /** Answers the saved supplier, or nothing when the save was refused or is already running. */
  async save(): Promise<Supplier | undefined> {
    if (!this.form.validate()) {
      this.feedback.refuse(CORRECT_THE_FIELDS);
      return undefined;
    }
    return this.saving.run(async () => {
      this.feedback.clear();
      this.form.markSent();
      try {
        const supplier = await this.send();
        this.saved = true;
        return supplier;
      } catch (failure) {
        console.error('[Supplier Form] Save failed.', failure);
        await this.showPresent(failure);
        this.feedback.fail(failure, 'The supplier could not be saved.');
        return undefined;
      }
    });
  }

  isUnsaved(): boolean {
    return !this.saved && this.form.isChanged();
  }

  private async send(): Promise<Supplier> {
    const stored = this.supplier();
    if (stored) {
      return this.client.update(stored.id, supplierInput(this.form.values()), stored.version);
    }
    const { newId } = this.form;
    const fields = await this.form.takeRepeatedValues(async (id) => fieldsOfSupplier(await this.client.getById(id)));
    const openingBalance = roundMoney(fields.openingBalance ?? 0);
    return this.client.create({ ...supplierInput(fields), newId, openingBalance });
  }

  private async showPresent(failure: unknown): Promise<void> {
    const edited = this.supplier();
    const present = edited && (await presentAfterConflict(failure, () => this.client.getById(edited.id)));
    if (present) {
      this.supplier.set(present);
      this.form.rebase(fieldsOfSupplier(present));
    }
  }
}
