import { inject, Injectable, signal } from '@angular/core';
import type { SaleOrigin } from '#common/sales/bill';
import type { BarcodeMatch, LookupCandidate } from '#common/sales/lookup-candidate';
import { soldLineOf } from '../bills/edited-units';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';

interface StatusNotice {
  kind: 'DAMAGED' | 'BLOCKED';
  title: string;
  message: string;
}

interface Addition {
  quantity?: number;
  productItemId?: string | null;
  barcode?: string;
  stockStatus?: SaleOrigin;
}

/**
 * What becomes of a product or unit once it has been found: it joins the bill, or a dialog asks about it. The scan
 * field is left alone here, because the next barcode may already be arriving in it.
 */
@Injectable()
export class ScannedItems {
  private readonly store = inject(PosWorkspaceStore);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);
  private askedAboutId = '';

  readonly statusScanDialog = signal<(StatusNotice & { item: BarcodeMatch }) | null>(null);
  readonly sharedBarcodeConfirm = signal<BarcodeMatch | null>(null);
  readonly sharedBarcodeQuantity = signal<BarcodeMatch | null>(null);
  readonly sharedBarcodeQuantityDraft = signal('1');

  /** Answers false for goods that the bill did not take and no dialog asks about. */
  handleExactScan(item: BarcodeMatch): boolean {
    const { barcode, matchedProductItemId: productItemId, itemStatus } = item;
    const isShared = item.barcodeType === 'SHARED';
    if (productItemId && !isShared) {
      // The till may have chosen this very unit for another garment, which any of its like will do for.
      this.store.replaceChosenUnits(item.skuId, item.availableItems, productItemId);
    }
    const reservation = productItemId && this.store.reservationMessage(productItemId);
    const soldLine = productItemId ? soldLineOf(this.store.activeSession(), productItemId) : undefined;
    let isSettled = true;
    if (isShared && this.store.lines().some((line) => line.skuId === item.skuId && line.barcode === barcode)) {
      this.askAboutRepeat(item);
    } else if (isShared || !productItemId || !itemStatus) {
      isSettled = this.applyCandidate(item, { barcode });
    } else if (reservation) {
      this.messages.warn(reservation);
      isSettled = this.store.lines().some((line) => line.productItemIds.includes(productItemId));
    } else if (itemStatus === 'AVAILABLE') {
      isSettled = this.applyCandidate(item, { productItemId, barcode });
    } else if (itemStatus === 'SOLD' && soldLine) {
      isSettled = this.applyCandidate(item, { productItemId, barcode, stockStatus: soldLine.originalStockStatus });
    } else {
      this.statusScanDialog.set({ item, ...statusNotice(itemStatus) });
    }
    this.focus.focusScan();
    return isSettled;
  }

  /** Answers whether the bill took it. */
  applyCandidate(candidate: LookupCandidate, addition: Addition = {}): boolean {
    const { scanQuantity } = this.store.activeSession();
    const { quantity = scanQuantity, productItemId, barcode, stockStatus } = addition;
    const override = stockStatus === 'DAMAGED';
    const { ok, message } = this.store.addCandidate(candidate, quantity, productItemId, barcode, stockStatus, override);
    if (!ok) {
      this.messages.warn(message);
      if (!Number.isInteger(scanQuantity)) {
        // It would turn the next garment away too.
        this.store.updateQuantity(1);
      }
      return false;
    }
    if (productItemId && quantity > 1) {
      this.messages.warn('Only the scanned item was added. Scan the others too, or change the quantity of its line.');
    } else {
      this.messages.clearIfRead();
    }
    return true;
  }

  /** The customer still holds a garment that cannot be sold. */
  cancelStatusScan(): void {
    const dialog = this.statusScanDialog();
    this.statusScanDialog.set(null);
    this.focus.focusScan(true);
    if (dialog?.kind === 'BLOCKED') {
      this.store.noteMissedScan(dialog.item.barcode, { offered: [dialog.item.skuId] });
    }
  }

  sellDamagedAnyway(): void {
    const dialog = this.statusScanDialog();
    if (dialog?.kind === 'DAMAGED' && dialog.item.matchedProductItemId) {
      const { matchedProductItemId: productItemId, barcode } = dialog.item;
      this.applyCandidate(dialog.item, { productItemId, barcode, stockStatus: 'DAMAGED' });
      this.cancelStatusScan();
    }
  }

  openSharedBarcodeQuantity(): void {
    this.sharedBarcodeQuantity.set(this.sharedBarcodeConfirm());
    this.sharedBarcodeConfirm.set(null);
    this.sharedBarcodeQuantityDraft.set('1');
    this.focus.moveTo('shared-barcode-quantity');
  }

  addSharedBarcodeQuantity(): void {
    const item = this.sharedBarcodeQuantity();
    const quantity = Number(this.sharedBarcodeQuantityDraft());
    if (item && this.applyCandidate(item, { quantity, barcode: item.barcode })) {
      this.closeSharedBarcodeRepeat();
    }
  }

  cancelSharedBarcodeRepeat(): void {
    this.store.leaveOff(this.askedAboutId);
    this.closeSharedBarcodeRepeat();
  }

  /** Its garment is missing until the answer. One that was missed before has been scanned again. */
  private askAboutRepeat(item: BarcodeMatch): void {
    const missed = this.store.missedScans().find(({ text }) => text === item.barcode);
    this.askedAboutId = missed?.id ?? this.store.noteMissedScan(item.barcode);
    this.sharedBarcodeConfirm.set(item);
  }

  private closeSharedBarcodeRepeat(): void {
    this.sharedBarcodeConfirm.set(null);
    this.sharedBarcodeQuantity.set(null);
    this.focus.focusScan(true);
  }
}

function statusNotice(status: string): StatusNotice {
  if (status === 'DAMAGED') {
    const message = 'This item is marked as damaged. Confirm that the customer accepts this item before selling.';
    return { kind: 'DAMAGED', title: 'Damaged Item', message };
  }
  if (status === 'SOLD') {
    const message = 'This barcode belongs to an item that has already been sold.';
    return { kind: 'BLOCKED', title: 'Already Sold', message };
  }
  const state = status === 'THEFT' ? 'Theft' : status.toLowerCase();
  return { kind: 'BLOCKED', title: 'Item Unavailable', message: `This item is marked as ${state} and cannot be sold.` };
}
