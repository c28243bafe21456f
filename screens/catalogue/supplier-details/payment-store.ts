import { inject, Injectable, signal } from '@angular/core';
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
  readonly saving = new Busy();
  readonly choosing = new Busy();
  readonly amount = signal<number | null>(null);
  readonly mode = signal<SupplierPaymentMode>('CASH');
  readonly date = signal(localDate());
  readonly reference = signal('');
  readonly notes = signal('');
  readonly referenceFile = signal<PaymentReferenceFile | null>(null);

  async chooseReferenceFile(): Promise<void> {
    await this.choosing.run(() =>
      this.feedback.attempt('Unable to attach reference file.', async () => {
        this.referenceFile.set((await this.client.choosePaymentReference()) ?? this.referenceFile());
      }),
    );
  }

  async save(): Promise<void> {
    const supplier = this.details.supplier();
    if (supplier && this.rights.paySuppliers()) {
      await this.saving.run(() =>
        this.feedback.attempt('Unable to record supplier payment.', async () => {
          this.details.notePayment(await this.client.createPayment(this.checkedInput(supplier.id)));
        }),
      );
    }
  }

  private checkedInput(supplierId: string): SupplierPaymentInput {
    const amount = this.amount() ?? 0;
    const balance = this.details.balance();
    const paymentDate = localNoon(this.date());
    if (!Number.isFinite(amount) || amount <= 0) {
      throw new Error('Enter a valid payment amount.');
    }
    if (withoutNoise(amount - balance) > BALANCE_TOLERANCE) {
      throw new Error(`Payment cannot exceed the outstanding balance of ${formatMoney(balance)}.`);
    }
    if (Number.isNaN(paymentDate)) {
      throw new Error('Select a valid payment date.');
    }
    return {
      supplierId,
      amount,
      paymentMode: this.mode(),
      paymentDate,
      referenceNumber: optionalText(this.reference()),
      attachmentName: this.referenceFile()?.fileName ?? null,
      attachmentPath: this.referenceFile()?.filePath ?? null,
      notes: optionalText(this.notes()),
    };
  }
}
