import { computed, inject, Injectable, signal } from '@angular/core';
import type { Supplier, SupplierPayment, SupplierPaymentInput } from '#common/catalogue/supplier';
import { sum } from '#common/plain-values';
import type { Purchase } from '#common/purchases/purchase';
import { PurchaseClient } from '#screens/shared/clients/purchase-client';
import { SupplierClient } from '#screens/shared/clients/supplier-client';
import { formatMoney } from '#screens/shared/format/numbers';
import { Feedback } from '#screens/shared/state/feedback';
import { CatalogueRights } from '../shared/catalogue-rights';
import { OpenKeys } from '../shared/open-keys';
import { PAYMENT_MODE_LABELS } from './payment-modes';
import { completedPurchases, suppliedProducts } from './supplied-products';

const PAGE_LENGTH = 500;

@Injectable()
export class SupplierDetailsStore {
  private readonly suppliers = inject(SupplierClient);
  private readonly purchases = inject(PurchaseClient);
  private readonly rights = inject(CatalogueRights);
  /** Kept until a payment is known to be recorded, so that a repeat after a lost answer pays once. */
  private newPaymentId = crypto.randomUUID();

  readonly feedback = new Feedback();
  readonly loading = signal(true);
  readonly supplier = signal<Supplier | null>(null);
  readonly purchaseHistory = signal<readonly Purchase[]>([]);
  readonly payments = signal<readonly SupplierPayment[]>([]);
  readonly expandedPurchaseIds = new OpenKeys();
  readonly paymentOpen = signal(false);
  readonly productHistory = computed(() => suppliedProducts(this.purchaseHistory()));
  readonly totalPurchaseValue = computed(() => sum(this.purchaseHistory(), (purchase) => purchase.grandTotal));
  readonly totalReceived = computed(() => sum(this.productHistory(), (product) => product.totalReceived));
  readonly balance = computed(() => this.supplier()?.currentBalance ?? 0);

  async load(supplierId: string): Promise<void> {
    await this.feedback.attempt('Unable to load supplier details.', async () => {
      const [supplier, purchases, payments] = await Promise.all([
        this.suppliers.getById(supplierId),
        this.allPurchases(supplierId),
        this.suppliers.listPayments(supplierId),
      ]);
      this.supplier.set(supplier);
      this.purchaseHistory.set(completedPurchases(purchases));
      this.payments.set(payments);
      if (!supplier) {
        this.feedback.refuse('The selected supplier could not be found.');
      }
    });
    this.loading.set(false);
  }

  private async allPurchases(supplierId: string): Promise<Purchase[]> {
    const found: Purchase[] = [];
    let page: Purchase[];
    do {
      page = await this.purchases.search({ supplierId, limit: PAGE_LENGTH, offset: found.length });
      found.push(...page);
    } while (page.length === PAGE_LENGTH);
    return found;
  }

  openPayment(): void {
    this.paymentOpen.set(this.rights.paySuppliers() && this.balance() > 0);
  }

  async pay(input: SupplierPaymentInput): Promise<void> {
    try {
      const { payment, currentBalance } = await this.suppliers.createPayment({ ...input, newId: this.newPaymentId });
      this.payments.update((payments) => [payment, ...payments]);
      this.supplier.update((supplier) => supplier && { ...supplier, currentBalance });
      this.finishPayment();
    } catch (failure) {
      const recorded = await this.findRecordedPayment(input.supplierId);
      if (!recorded) {
        throw failure;
      }
      const { paymentNumber, amount, paymentMode } = recorded;
      this.finishPayment();
      this.feedback.warn(
        `Payment ${paymentNumber} is recorded: ${formatMoney(amount)}, ${PAYMENT_MODE_LABELS[paymentMode]}.`,
      );
    }
  }

  async openReference(path: string): Promise<void> {
    await this.feedback.attempt('Unable to open reference file.', () => this.suppliers.openPaymentReference(path));
  }

  private finishPayment(): void {
    this.newPaymentId = crypto.randomUUID();
    this.paymentOpen.set(false);
  }

  /** Shows the account as it is now. When that fails too, the payment's id still guards against a second one. */
  private async findRecordedPayment(supplierId: string): Promise<SupplierPayment | undefined> {
    try {
      const [supplier, payments] = await Promise.all([
        this.suppliers.getById(supplierId),
        this.suppliers.listPayments(supplierId),
      ]);
      this.supplier.set(supplier);
      this.payments.set(payments);
      return payments.find(({ id }) => id === this.newPaymentId);
    } catch {
      return undefined;
    }
  }
}
