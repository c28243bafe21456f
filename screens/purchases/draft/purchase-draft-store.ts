/*
 * Holds the one purchase being entered, together with a baseline of how it was opened and whether
 * the user has changed it. Changes go through patch, and the screen's own entries through prefill;
 * both end in write, which brings the discount and payment status into line before the signal is
 * set. Saving sends the draft, and after a conflict uses the baseline to merge the user's changes
 * into the stored purchase. A separate flag marks the trip to the AI purchase screen and back.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import type { Product } from '#common/catalogue/product';
import { PURCHASE_IS_GONE } from '#common/known-failures';
import type { Purchase, PurchaseSaveInput } from '#common/purchases/purchase';
import { PurchaseClient } from '#screens/shared/clients/purchase-client';
import { presentAfterConflict } from '#screens/shared/state/record-conflict';
import { messageOf } from '#common/failure-text';
import { chargeAmounts } from './draft-charges';
import {
  anotherDraft,
  type DraftLine,
  draftOf,
  type DraftVariant,
  newDraft,
  newLine,
  OpenedDraft,
  type PurchaseDraft,
  saveInputOf,
  toPurchaseVariant,
} from './purchase-draft';
import { PurchaseTotalsService } from './purchase-totals-service';

export type AiPurchaseItems = Pick<
  PurchaseDraft,
  'supplierId' | 'supplierName' | 'supplierInvoiceNumber' | 'purchaseDate' | 'notes' | 'lines'
>;

const DELETED_ELSEWHERE =
  'This purchase was deleted elsewhere. Your entries have been kept: save again to store them as a new purchase.';

/** The purchase being entered. It outlives the screens, so that it survives a visit to the AI purchase screen. */
@Injectable({ providedIn: 'root' })
export class PurchaseDraftStore {
  private readonly client = inject(PurchaseClient);
  private readonly totalsService = inject(PurchaseTotalsService);
  private readonly current = signal(newDraft());
  private readonly changed = signal(false);
  /**
   * The baseline for merging after a conflict. It must be replaced whenever another purchase is
   * opened or a newer stored state is taken in.
   */
  private opened = new OpenedDraft(this.current());
  /** Until somebody chooses a payment status it goes with the amounts. */
  private hasChosenStatus = false;
  /** Set from the way to the AI purchase screen until the entry screen has the draft back, or the draft is given up. */
  private aiNavigationPending = false;

  readonly draft = this.current.asReadonly();
  readonly dirty = this.changed.asReadonly();
  readonly lines = computed(() => this.draft().lines);
  readonly totals = computed(() => this.totalsService.calculate(this.draft()));

  createNew(): void {
    this.open(newDraft());
    this.aiNavigationPending = false;
  }

  loadRecord(purchase: Purchase): void {
    this.open(draftOf(purchase));
  }

  /** A save that is refused because someone else has changed the purchase takes their changes in, so the next can work. */
  async save(): Promise<Purchase> {
    // Kept because another draft may be opened during the request. The later checks against it
    // stop this answer from being written into that one.
    const { id } = this.draft();
    // Marked before the request goes out, since the draft can still be edited while the answer is
    // awaited.
    this.opened.markSent(this.draft());
    try {
      // The await keeps a rejection inside this try. Success changes neither the draft nor the
      // dirty flag here; the stored purchase is only returned.
      return await this.client.save(this.toSaveInput());
    } catch (failure) {
      // The entries get new ids and an unsaved number, so the next save creates a purchase instead
      // of updating the deleted one.
      if (this.draft().id === id && messageOf(failure).includes(PURCHASE_IS_GONE)) {
        this.patch(anotherDraft(this.draft()));
        this.opened = new OpenedDraft(newDraft());
        throw new Error(DELETED_ELSEWHERE, { cause: failure });
      }
      const present = await presentAfterConflict(failure, () => this.client.getById(id));
      // The id is checked again because fetching the stored purchase was a second wait.
      if (present && this.draft().id === id) {
        const draft = draftOf(present);
        // The merge needs the old baseline, so it must come before the replacement below. The
        // draft then carries the stored version, which the next save sends as the expected one.
        this.patch(this.opened.takeChangesOver(draft, this.draft()));
        this.opened = new OpenedDraft(draft);
      }
      // Thrown even after a merge, because nothing has been saved yet.
      throw failure;
    }
  }

  patch(fields: Partial<PurchaseDraft>): void {
    this.write(fields);
    this.changed.set(true);
  }

  /** Writes what the screen fills in by itself, which is no change of the user's. */
  prefill(fields: Partial<PurchaseDraft>): void {
    this.write(fields);
    // While the draft is unchanged, the baseline moves along with it. After a user's change it
    // must stay, or that change would become part of the baseline.
    if (!this.dirty()) {
      this.opened = new OpenedDraft(this.draft());
    }
  }

  updateLines(lines: DraftLine[]): void {
    this.patch({ lines });
  }

  patchLine(lineId: string, fields: Partial<DraftLine>): void {
    this.updateLines(this.lines().map((line) => (line.id === lineId ? { ...line, ...fields } : line)));
  }

  patchVariants(lineId: string, change: (variant: DraftVariant, position: number) => DraftVariant): void {
    const variants = this.lines().find((line) => line.id === lineId)?.variants ?? [];
    this.patchLine(lineId, { variants: variants.map(change) });
  }

  addProduct(product: Product): void {
    const serialNumber = this.nextSupplierLineNumber();
    // A simple product starts with its first SKU, if it has one. Any other starts without
    // variants, to be filled in later.
    const skus = product.productType === 'SIMPLE' ? product.skus.slice(0, 1) : [];
    const variants = skus.map((sku) => ({
      ...toPurchaseVariant(sku, serialNumber),
      skuLabel: sku.skuLabel || product.productName,
    }));
    this.updateLines([...this.lines(), newLine(product, serialNumber, variants)]);
  }

  nextSupplierLineNumber(): number {
    // A line without a number occupies that of its position. Lines numbered 1, none and 4 take 1,
    // 2 and 4, so the next is 3.
    const taken = new Set(this.lines().map((line, position) => line.supplierLineNumber ?? position + 1));
    let serialNumber = 1;
    while (taken.has(serialNumber)) {
      serialNumber++;
    }
    return serialNumber;
  }

  /** What the draft already says about the bill wins over what was read from it. */
  appendAiItems(items: AiPurchaseItems): void {
    const draft = this.draft();
    // Empty strings count as missing here, not just null. Notes are joined and lines appended, so
    // neither side loses any.
    this.patch({
      supplierId: draft.supplierId ?? items.supplierId,
      supplierName: draft.supplierName || items.supplierName,
      supplierInvoiceNumber: draft.supplierInvoiceNumber || items.supplierInvoiceNumber,
      purchaseDate: draft.purchaseDate || items.purchaseDate,
      notes: [draft.notes, items.notes].filter(Boolean).join('\n'),
      lines: [...draft.lines, ...items.lines],
    });
    this.beginAiItemImport();
  }

  beginAiItemImport(): void {
    this.aiNavigationPending = true;
  }

  isAiItemImportNavigation(): boolean {
    return this.aiNavigationPending;
  }

  consumeAiItemImportNavigation(): boolean {
    // Read before it is cleared, so one trip is answered with true only once.
    const wasPending = this.aiNavigationPending;
    this.aiNavigationPending = false;
    return wasPending;
  }

  /** Whether the entry screen of that address would go on with this draft. */
  isEnteredAt(address: string): boolean {
    return address === '/purchases/new' || address === `/purchases/${this.draft().id}/edit`;
  }

  toSaveInput(): PurchaseSaveInput {
    return saveInputOf(this.draft());
  }

  private write(fields: Partial<PurchaseDraft>): void {
    const draft = { ...this.draft(), ...fields, updatedAt: Date.now() };
    const discountFollowsLines = draft.expenses.some((charge) => charge.discountMode === 'PERCENT');
    // A percentage must follow the lines: at 10 %, a purchase total going from 1,000 to 1,500
    // moves the discount from 100 to 150. Fixed charges need no new sum when only lines change.
    if (fields.expenses || (fields.lines && discountFollowsLines)) {
      Object.assign(draft, chargeAmounts(draft.expenses, this.totalsService.calculate(draft).purchaseTotal));
    }
    // Once a status has been written explicitly, it is no longer derived until another draft is
    // opened. The derived one comes after the charges, because it depends on the balance.
    this.hasChosenStatus ||= fields.paymentStatus !== undefined;
    if (!this.hasChosenStatus) {
      draft.paymentStatus = this.totalsService.paymentStatusOf(draft);
    }
    this.current.set(draft);
  }

  private open(draft: PurchaseDraft): void {
    this.opened = new OpenedDraft(draft);
    // A status that the amounts would not give must have been chosen, so it is kept. With nothing
    // paid they give UNPAID, so a stored PAID counts as chosen.
    this.hasChosenStatus = draft.paymentStatus !== this.totalsService.paymentStatusOf(draft);
    this.current.set(draft);
    this.changed.set(false);
  }
}
