import { computed, inject, Injectable, signal } from '@angular/core';
import type { Master } from '#common/catalogue/master';
import type { PurchaseCharge } from '#common/purchases/purchase';
import { containsText, normalized, sameName } from '#screens/shared/format/names';
import { Busy } from '#screens/shared/state/busy';
import { type ChargeAmounts, isDiscount } from '../../draft/draft-charges';
import { PurchaseDraftStore } from '../../draft/purchase-draft-store';
import { PurchaseLists } from '../../purchase-lists';
import { EntryFeedback } from '../entry-feedback';

/** The rows made for a purchase that has amounts but no stored charges. */
const AMOUNT_ROWS: [name: string, amount: keyof ChargeAmounts][] = [
  ['Transport', 'transportCharge'],
  ['Labour', 'labourCharge'],
  ['Miscellaneous', 'otherCharge'],
  ['Discount', 'discount'],
];

/** The charge and discount rows of the draft, and the picker of their types. */
@Injectable()
export class ChargesStore {
  private readonly drafts = inject(PurchaseDraftStore);
  private readonly lists = inject(PurchaseLists);
  private readonly feedback = inject(EntryFeedback);
  private readonly expenses = computed(() => this.drafts.draft().expenses);

  /** Exactly one of a row's two modes is set: the discount mode for a discount, else the payment mode. */
  readonly rows = computed(() => this.expenses().map(withOneMode));
  readonly pickerRowId = signal<string | null>(null);
  readonly pickerText = signal('');
  readonly creating = new Busy();

  readonly offeredTypes = computed(() =>
    this.unusedTypes(this.rows().filter((row) => row.id !== this.pickerRowId())).filter(
      ({ name, code }) => containsText(name, this.pickerText()) || containsText(code, this.pickerText()),
    ),
  );

  /** The typed name while no type bears it, else empty. */
  readonly newTypeName = computed(() => {
    const name = this.pickerText().trim();
    return this.lists.masterNamed('EXPENSE_TYPE', name) ? '' : name;
  });

  initializeCharges(): void {
    const draft = this.drafts.draft();
    if (draft.expenses.length > 0) {
      return;
    }
    const rows = AMOUNT_ROWS.filter(([, amount]) => draft[amount] > 0).map(([name, amount]) => ({
      ...newRow(this.lists.masterNamed('EXPENSE_TYPE', name), name),
      value: draft[amount],
    }));
    const blankRow = { ...newRow(this.unusedTypes([])[0]), paymentMode: null, discountMode: null };
    this.drafts.prefill({ expenses: rows.length > 0 ? rows : [blankRow] });
  }

  addRow(): void {
    this.syncChargesToDraft([...this.rows(), newRow(this.unusedTypes(this.rows())[0])]);
  }

  removeRow(rowId: string): void {
    this.closePicker();
    this.syncChargesToDraft(this.rows().filter((row) => row.id !== rowId));
  }

  patchRow(rowId: string, fields: Partial<PurchaseCharge>): void {
    this.syncChargesToDraft(this.rows().map((row) => (row.id === rowId ? { ...row, ...fields } : row)));
  }

  openPicker(rowId: string): void {
    this.pickerText.set('');
    this.pickerRowId.set(rowId);
  }

  closePicker(): void {
    this.pickerRowId.set(null);
  }

  chooseType(rowId: string, master: Master): void {
    this.patchRow(rowId, typeFields(master));
    this.closePicker();
  }

  /** Enter takes the type whose name was typed or begun, and adds one only where there is none. */
  async takeTypedType(rowId: string): Promise<void> {
    const typed = normalized(this.pickerText());
    const type = typed ? this.offeredTypes().find(({ name }) => normalized(name).startsWith(typed)) : undefined;
    if (type) {
      this.chooseType(rowId, type);
    } else {
      await this.createAndSelectExpenseType(rowId);
    }
  }

  async createAndSelectExpenseType(rowId: string): Promise<void> {
    const name = this.newTypeName();
    if (!name) {
      return;
    }
    await this.creating.run(async () => {
      try {
        const displayOrder = this.lists.masters('EXPENSE_TYPE').length;
        this.chooseType(rowId, await this.lists.createMaster({ masterType: 'EXPENSE_TYPE', name, displayOrder }));
      } catch (failure) {
        this.feedback.showError(failure, 'Expense type could not be created');
      }
    });
  }

  private unusedTypes(rows: readonly PurchaseCharge[]): Master[] {
    return this.lists.masters('EXPENSE_TYPE').filter(({ id }) => !rows.some((row) => row.expenseTypeMasterId === id));
  }

  private syncChargesToDraft(expenses: PurchaseCharge[]): void {
    this.drafts.patch({ expenses });
  }
}

function typeFields(master: Master | undefined, fallbackName = '') {
  const expenseTypeName = master?.name ?? fallbackName;
  const modes = sameName(expenseTypeName, 'discount')
    ? ({ discountMode: 'AMOUNT', paymentMode: null } as const)
    : ({ discountMode: null, paymentMode: 'CASH' } as const);
  return { expenseTypeMasterId: master?.id ?? null, expenseTypeName, ...modes };
}

function newRow(master: Master | undefined, fallbackName?: string): PurchaseCharge {
  return { id: crypto.randomUUID(), ...typeFields(master, fallbackName), value: 0, attachmentName: '' };
}

function withOneMode(charge: PurchaseCharge): PurchaseCharge {
  return isDiscount(charge)
    ? { ...charge, discountMode: charge.discountMode ?? 'AMOUNT', paymentMode: null }
    : { ...charge, paymentMode: charge.paymentMode ?? 'CASH' };
}
