import { inject, Injectable, signal } from '@angular/core';
import type { BarcodeMatch } from '#common/sales/lookup-candidate';
import { PosLookupService } from '#screens/shared/clients/pos-lookup-service';
import { failureText } from '#screens/shared/format/failure-text';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { TillFocus } from '../frame/till-focus';

const BARCODE_FIELD = 'pos-inventory-barcode';

/** Tells what a barcode is and how many are left, without touching the bill. */
@Injectable()
export class InventoryCheck {
  private readonly lookup = inject(PosLookupService);
  private readonly focus = inject(TillFocus);
  private readonly request = new LatestRequest();

  readonly inventoryCheckVisible = signal(false);
  readonly inventoryCheckQuery = signal('');
  readonly inventoryCheckResult = signal<BarcodeMatch | null>(null);
  readonly inventoryCheckMessage = signal('');
  readonly inventoryCheckBusy = this.request.pending;

  openInventoryCheck(): void {
    this.inventoryCheckQuery.set('');
    this.inventoryCheckVisible.set(true);
    this.show(null, '');
  }

  async checkInventoryBarcode(): Promise<void> {
    const barcode = this.inventoryCheckQuery().trim();
    if (barcode) {
      this.inventoryCheckResult.set(null);
      this.inventoryCheckMessage.set('');
      await this.request.run(
        () => this.lookup.lookupBarcode(barcode),
        (match) => this.show(match, match ? '' : 'Barcode not found.'),
        (failure) => this.show(null, failureText(failure, 'Unable to check inventory.')),
      );
    }
  }

  closeInventoryCheck(): void {
    this.request.cancel();
    this.inventoryCheckVisible.set(false);
    this.focus.focusScan();
  }

  private show(match: BarcodeMatch | null, message: string): void {
    this.inventoryCheckResult.set(match);
    this.inventoryCheckMessage.set(message);
    this.focus.moveTo(BARCODE_FIELD);
  }
}
