import { computed, inject, Injectable, signal } from '@angular/core';
import type { PaymentReferenceFile, SupplierPaymentInput, SupplierPaymentMode } from '#common/catalogue/supplier';
import { localDate, localNoon } from '#common/local-date';
import { withoutNoise } from '#common/money';
import { optionalText } from '#common/plain-values';
import { SupplierClient } from '#screens/shared/clients/supplier-client';
import { formatMoney } from '#screens/shared/format/numbers';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { CatalogueRights } from '../shared/catalogue-rights';
import { SupplierDetailsStore } from './supplier-details-store';

/** An amount this little above the balance is left for the core to round and judge. */
const BALANCE_TOLERANCE = 0.009;

/** One payment being entered. It lives as long as its dialog. */
@Injectable()
export class PaymentStore {
  private readonly client = inject(SupplierClient);
  private readonly details = inject(SupplierDetailsStore);
  private readonly rights = inject(CatalogueRights);

  readonly feedback = new Feedback();
  readonly paymentSaving = new Busy();
  readonly choosing = new Busy();
  readonly paymentAmount = signal<number | null>(null);
  readonly paymentMode = signal<SupplierPaymentMode>('CASH');
  readonly paymentDate = signal(localDate());
  readonly paymentReference = signal('');
  readonly paymentNotes = signal('');
  readonly referenceFile = signal<PaymentReferenceFile | null>(null);
  readonly isAmountRefused = computed(
    () => this.feedback.error() !== '' && (!((this.paymentAmount() ?? 0) > 0) || this.isAboveBalance()),
  );

  async chooseReferenceFile(): Promise<void> {
    await this.choosing.run(() =>
      this.feedback.attempt('Unable to attach reference file.', async () => {
        this.referenceFile.set((await this.client.choosePaymentReference()) ?? this.referenceFile());
      }),
    );
  }

  async savePayment(): Promise<void> {
    const supplier = this.details.supplier();
    if (supplier && this.rights.paySuppliers()) {
      await this.paymentSaving.run(() =>
        this.feedback.attempt('Unable to record supplier payment.', async () => {
          await this.details.pay(this.checkedInput(supplier.id));
        }),
      );
    }
  }

  private isAboveBalance(): boolean {
    return withoutNoise((this.paymentAmount() ?? 0) - this.details.balance()) > BALANCE_TOLERANCE;
  }

  private checkedInput(supplierId: string): SupplierPaymentInput {
    const amount = this.paymentAmount() ?? 0;
    const balance = this.details.balance();
    const paymentDate = localNoon(this.paymentDate());
    if (!Number.isFinite(amount) || amount <= 0) {
      throw new Error('Enter a valid payment amount.');
    }
    if (this.isAboveBalance()) {
      throw new Error(`Payment cannot exceed the outstanding balance of ${formatMoney(balance)}.`);
    }
    if (Number.isNaN(paymentDate)) {
      throw new Error('Select a valid payment date.');
    }
    return {
      supplierId,
      shownBalance: balance,
      amount,
      paymentMode: this.paymentMode(),
      paymentDate,
      referenceNumber: optionalText(this.paymentReference()),
      attachmentName: this.referenceFile()?.fileName ?? null,
      attachmentPath: this.referenceFile()?.filePath ?? null,
      notes: optionalText(this.paymentNotes()),
    };
  }
}
