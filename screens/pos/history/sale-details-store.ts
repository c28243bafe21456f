import { computed, inject, Injectable, signal } from '@angular/core';
import { sum } from '#common/plain-values';
import { PAID_BILL_STATES } from '#common/sales/bill';
import type { SaleDetails } from '#common/sales/sale-details';
import { AccessService } from '#screens/shared/access/access-service';
import { desktopBridge } from '#screens/shared/clients/desktop-bridge';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { Feedback } from '#screens/shared/state/feedback';
import { Timer } from '#screens/shared/state/timer';

const COPIED_SHOWN_MS = 1200;

/** One stored bill. */
@Injectable()
export class SaleDetailsStore {
  private readonly access = inject(AccessService);
  private readonly boxes = inject(MessageBoxes);
  private readonly copiedTimer = new Timer();
  private readonly details = signal<SaleDetails | undefined>(undefined);

  readonly feedback = new Feedback();
  /** The label of what was just copied. */
  readonly copied = signal('');

  readonly sale = computed(() => this.details()?.sale);
  readonly items = computed(() => this.details()?.items ?? []);
  readonly payment = computed(() => this.details()?.payment ?? null);
  readonly exchanges = computed(() => this.details()?.exchanges ?? []);
  readonly appliedExchangeCredit = computed(() => this.details()?.appliedExchangeCredit ?? null);

  /** Null unless the bill is paid, and stays so. */
  readonly paidSale = computed(() => {
    const sale = this.sale();
    return sale && PAID_BILL_STATES.includes(sale.workflow_status) ? sale : null;
  });
  readonly amountPaid = computed(() => this.paidSale()?.amount_payable ?? this.paidSale()?.grand_total ?? 0);
  /** Cash handed back with the bill. */
  readonly returnCash = computed(() => this.paidSale()?.cash_return_amount ?? 0);

  readonly soldQty = computed(() => sum(this.items(), (line) => line.quantity));
  readonly returnedQty = computed(() => sum(this.items(), (line) => line.exchanged_quantity));
  readonly activeQty = computed(() => Math.max(0, this.soldQty() - this.returnedQty()));
  readonly canExchange = computed(
    () =>
      this.access.canAction('SALES_EXCHANGE') &&
      this.sale()?.workflow_status === 'COMPLETED' &&
      this.items().some((line) => line.is_returnable_at_sale === 1 && line.quantity > line.exchanged_quantity),
  );

  async load(saleId: string | null): Promise<void> {
    const pos = desktopBridge()?.pos;
    if (saleId && pos) {
      await this.feedback.attempt('Unable to load sale.', async () => this.details.set(await pos.getSale(saleId)));
    }
  }

  /** Where the clipboard refuses, the text is shown to be copied by hand. */
  async copy(label: 'Invoice' | 'Barcode' | 'Payment number', value: string | null | undefined): Promise<void> {
    const text = value?.trim();
    if (!text) {
      return;
    }
    try {
      await navigator.clipboard.writeText(text);
      this.copied.set(label);
      this.copiedTimer.after(COPIED_SHOWN_MS, () => this.copied.set(''));
    } catch {
      await this.boxes.alert(text);
    }
  }
}
