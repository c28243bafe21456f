import { inject, Injectable, signal } from '@angular/core';
import type { Product } from '#common/catalogue/product';
import { sum } from '#common/plain-values';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { NO_VALUE } from '#screens/shared/format/numbers';
import { Busy } from '#screens/shared/state/busy';
import { OpenedValues } from '#screens/shared/state/opened-values';
import type { BatchItem } from '#screens/shared/stock/batch-items';
import { removalNotice, voidLabelsNotice } from '#screens/shared/stock/removal-notice';
import { CatalogueRights } from '../../shared/catalogue-rights';
import { itemUpdateNotice, variantUpdateNotice } from '../../shared/item-update-notice';
import type { VariantChoice } from '../../shared/variant-choices';
import { ProductDetailsStore } from '../product-details-store';
import {
  changedPrices,
  draftOfVariant,
  draftProblem,
  gridProblem,
  gridRowOf,
  recounted,
  soldOutNotice,
  type StockDraft,
} from './stock-drafts';
import { availableItems, type StockVariantNode } from './stock-nodes';
import { type ItemFields, StockRequests } from './stock-requests';
import { StockTreeStore } from './stock-tree-store';

/** The model, color or size on which an action was clicked. */
export interface StockTarget {
  scope: 'MODEL' | 'COLOR' | 'SIZE';
  /** The names from its model down to itself. */
  path: readonly string[];
  /** As the search shows them. */
  variants: readonly StockVariantNode[];
}

export interface Addition {
  kind: 'add';
  title: string;
  scope: StockTarget['scope'];
  draft: StockDraft;
}

export interface VariantEdit {
  kind: 'edit-variants';
  title: string;
  drafts: StockDraft[];
}

export interface ItemEdit {
  kind: 'edit-item';
  item: BatchItem;
  draft: StockDraft;
  opened: OpenedValues<ItemFields>;
}

export interface ItemDeletion {
  kind: 'delete-item';
  item: BatchItem;
}

/** The stock tree's dialogs: their opening, checks and results. */
@Injectable()
export class StockCorrections {
  private readonly details = inject(ProductDetailsStore);
  private readonly tree = inject(StockTreeStore);
  private readonly recounting = new Busy();
  private readonly boxes = inject(MessageBoxes);
  private readonly rights = inject(CatalogueRights);
  private readonly requests = new StockRequests();

  readonly feedback = this.details.feedback;
  readonly saving = new Busy();
  readonly dialog = signal<Addition | VariantEdit | ItemEdit | ItemDeletion | null>(null);

  beginHierarchyAdd({ scope, path, variants: [first] }: StockTarget): void {
    if (!first || !this.rights.manageProducts()) {
      return;
    }
    const [model = '', color, size] = path;
    const titles = {
      MODEL: `Add color / size to ${model}`,
      COLOR: `Add size to ${color}`,
      SIZE: `Add stock to ${color} / ${size}`,
    };
    const start = this.namedDraft(first);
    const draft = {
      ...start,
      modelName: scope === 'SIZE' ? first.modelName : model,
      colorId: scope === 'MODEL' ? '' : start.colorId,
      sizeId: scope === 'SIZE' ? start.sizeId : '',
      quantity: 1,
      sourceId: crypto.randomUUID(),
    };
    this.open({ kind: 'add', title: titles[scope], scope, draft });
  }

  async beginHierarchyEdit({ scope, path, variants }: StockTarget): Promise<void> {
    if (this.rights.manageProducts() && (await this.readStockAgain())) {
      const title = `Edit ${scope.toLowerCase()} · ${path.at(-1)}`;
      const drafts = variants.flatMap(({ skuId }) => this.tree.wholeVariant(skuId) ?? []).map(gridRowOf);
      this.open({ kind: 'edit-variants', title, drafts });
    }
  }

  openPhysicalItemEdit(item: BatchItem, variant: StockVariantNode): void {
    const { purchaseCost: purchasePrice, sellingPrice, productSkuId: targetProductSkuId } = item.batch;
    this.open({
      kind: 'edit-item',
      item,
      draft: { ...this.namedDraft(variant), quantity: 1, purchasePrice, sellingPrice },
      opened: new OpenedValues({ purchasePrice, sellingPrice, targetProductSkuId }),
    });
  }

  beginItemDeletion(item: BatchItem): void {
    this.open({ kind: 'delete-item', item });
  }

  close(): void {
    this.dialog.set(null);
  }

  async saveHierarchyAdd({ draft }: Addition): Promise<void> {
    const product = this.checkedProduct((product) => draftProblem(draft, product));
    if (product) {
      await this.send('Unable to add stock.', async () => {
        const { createdCount } = await this.requests.addStock(product, draft);
        return `${createdCount} item(s) added. Barcode label(s) are ready in Barcode Center.`;
      });
    }
  }

  async savePhysicalItemEdit({ item, draft, opened }: ItemEdit): Promise<void> {
    const product = this.checkedProduct((product) => draftProblem(draft, product));
    if (product) {
      await this.send('Unable to update physical item.', async () => {
        const typed = await this.requests.itemFieldsOf(product, draft);
        if (opened.isChanged(typed)) {
          const changes = opened.takeChanges(typed);
          return itemUpdateNotice(await this.requests.correctItem(item, changes), 'sellingPrice' in changes);
        }
      });
    }
  }

  async saveHierarchyEdits(edit: VariantEdit): Promise<void> {
    const { drafts } = edit;
    const product = this.checkedProduct((product) => gridProblem(drafts, product));
    if (product && (await this.countsStillHold(edit)) && (await this.allowsReduction(edit))) {
      await this.sendSeries('Unable to save variant changes.', async () => {
        const { updates, voidBarcodes } = await this.requests.editVariants(product, drafts);
        const isRepriced = updates.length > 0 && drafts.some((draft) => 'sellingPrice' in changedPrices(draft));
        return [variantUpdateNotice(updates, isRepriced), voidLabelsNotice(voidBarcodes), soldOutNotice(drafts)]
          .filter(Boolean)
          .join('\n\n');
      });
    }
  }

  async deleteItem({ item }: ItemDeletion, reason: string): Promise<void> {
    if (reason.trim() && this.rights.deleteProducts()) {
      await this.send('Unable to delete this physical item.', async () =>
        removalNotice(item, await this.requests.removeItem(item, reason.trim())),
      );
    }
  }

  async confirmDeleteItems({ path, variants }: StockTarget): Promise<void> {
    const items = availableItems(...variants);
    const name = path.join(' / ');
    if (items.length === 0 || !this.rights.deleteProducts()) {
      return;
    }
    if (await this.boxes.confirm(deletionQuestion(items, name), { danger: true })) {
      await this.sendSeries('Unable to delete item(s).', async () =>
        voidLabelsNotice(await this.requests.removeItems(items, `Deleted from Product Details · ${name}`)),
      );
    }
  }

  /** A variant that was taken off the product has lost the ids of its color and size, but not their names. */
  private namedDraft(variant: StockVariantNode): StockDraft {
    const draft = draftOfVariant(variant);
    const colorId = draft.colorId || idOfName(this.details.colors(), variant.colorName);
    const sizeId = draft.sizeId || idOfName(this.details.sizes(), variant.sizeName);
    return { ...draft, colorId, sizeId };
  }

  private open(dialog: Addition | VariantEdit | ItemEdit | ItemDeletion): void {
    this.feedback.clear();
    this.dialog.set(dialog);
  }

  /** Answers the product when the change may be sent. */
  private checkedProduct(problemOf: (product: Product) => string): Product | null {
    const product = this.details.product();
    if (!product || !this.rights.manageProducts() || this.saving.active()) {
      return null;
    }
    const problem = problemOf(product);
    this.feedback.refuse(problem);
    return problem ? null : product;
  }

  private async readStockAgain(): Promise<boolean> {
    const read = () => this.feedback.attempt('Unable to load the stock.', () => this.details.reloadBatches());
    return (await this.recounting.run(read)) ?? false;
  }

  /** A quantity is carried out as a difference, and the till goes on selling while the dialog is open. */
  private async countsStillHold(edit: VariantEdit): Promise<boolean> {
    if (!(await this.readStockAgain()) || this.dialog() !== edit) {
      return false;
    }
    const changes: string[] = [];
    const drafts = edit.drafts.flatMap((draft) => {
      const { skuId, skuLabel, available } = draft.source;
      const variant = this.tree.wholeVariant(skuId);
      if (variant?.available === available) {
        return draft;
      }
      changes.push(`${skuLabel} now has ${variant?.available ?? 0} available, not ${available}.`);
      return variant ? recounted(draft, variant) : [];
    });
    if (changes.length > 0) {
      this.dialog.set({ ...edit, drafts });
      this.feedback.refuse(`The stock has changed: ${changes.join(' ')} Nothing was saved. Check Qty and save again.`);
    }
    return changes.length === 0;
  }

  private async allowsReduction(edit: VariantEdit): Promise<boolean> {
    const removed = sum(edit.drafts, (draft) => Math.max(0, draft.source.available - (draft.quantity ?? 0)));
    if (removed === 0) {
      return true;
    }
    if (!this.rights.deleteProducts()) {
      this.feedback.refuse('You do not have permission to delete stock items.');
      return false;
    }
    const agreed = await this.boxes.confirm(
      `This update will remove ${removed} AVAILABLE physical item(s). Sold history will not be touched. Continue?`,
      { danger: true },
    );
    return agreed && this.countsStillHold(edit);
  }

  /**
   * A refusal keeps the dialog open, over the stock as it is now: the work may be done although its answer was lost. The
   * work answers what to tell the user.
   */
  private async send(
    fallback: string,
    work: () => Promise<string | void>,
    afterFailure = () => this.details.reloadBatches(),
  ): Promise<void> {
    await this.saving.run(() =>
      this.feedback.attempt(fallback, async () => {
        const notice = await work().catch(async (failure: unknown) => {
          await afterFailure().catch(() => undefined);
          throw failure;
        });
        // The change is stored, even if the stock cannot be read again.
        await this.closeAndReload().finally(() => notice && void this.boxes.alert(notice));
      }),
    );
  }

  /** Work of several requests may fail half done; the dialog's rows are stale then, and must not be sent again. */
  private sendSeries(fallback: string, work: () => Promise<string | void>): Promise<void> {
    return this.send(fallback, work, () => this.closeAndReload());
  }

  private async closeAndReload(): Promise<void> {
    try {
      await this.details.reloadBatches();
    } finally {
      this.close();
    }
  }
}

function idOfName(choices: readonly VariantChoice[], name: string): string {
  return choices.find((choice) => choice.name === name)?.id ?? '';
}

function deletionQuestion(items: readonly BatchItem[], name: string): string {
  const lines =
    items.length === 1
      ? [
          `Delete ${name}?`,
          '',
          `Barcode: ${items[0]?.barcode || NO_VALUE}`,
          'Available stock will reduce by 1. Printed barcode history will be retained.',
        ]
      : [
          `Delete ${items.length} AVAILABLE item(s) from ${name}?`,
          '',
          'Sold/non-available history will not be removed. Printed barcode history will be retained.',
        ];
  return lines.join('\n');
}
