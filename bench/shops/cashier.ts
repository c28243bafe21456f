import { sum } from '#common/plain-values';
import type { SaleCompletionRequest } from '#common/sales/bill-requests';
import { ExpenseService } from '#core/expense/expense-service';
import { PosSaleService } from '#core/pos/pos-sale-service';
import { anExchange, anOpenShift, aReservedCredit, cashSessions, expectedCash, sales } from '#tests/support/sales';
import { Dice } from '../dice.ts';
import type { Shelf } from './shelf.ts';
import { CASHIERS } from './vocabulary.ts';

const OPENING_CASH = 10_000;
const UNITS_ON_A_BILL = [1, 1, 1, 2, 2, 2, 3, 3, 4, 6];
const PAYMENT_MODES = ['CASH', 'CASH', 'CASH', 'CASH', 'UPI', 'UPI', 'UPI', 'CARD', 'CARD', 'SPLIT'] as const;

type Payment = Omit<SaleCompletionRequest, 'items' | 'cashier'>;

/** Works the till: mostly plain sales, now and then a discount, an exchange or a cancellation. */
export class Cashier {
  private readonly dice = new Dice();
  private readonly shelf: Shelf;
  private name = '';
  private unspentCredit: Partial<Payment> | undefined;

  constructor(shelf: Shelf) {
    this.shelf = shelf;
  }

  openShift(): void {
    this.name = this.dice.pick(CASHIERS);
    anOpenShift(OPENING_CASH);
  }

  async serveCustomer(): Promise<void> {
    const items = this.shelf.takeRows(this.dice.pick(UNITS_ON_A_BILL));
    const credit = this.unspentCredit;
    const payment: Payment = credit
      ? { paymentMode: 'CASH', ...credit }
      : this.paymentOf(sum(items, (row) => row.unitPrice));
    const { invoiceId } = await PosSaleService.getInstance().complete({ items, cashier: this.name, ...payment });

    this.unspentCredit = undefined;
    if (this.dice.oneIn(80)) {
      this.unspentCredit = aReservedCredit(anExchange(invoiceId), `tab-${invoiceId}`);
    } else if (!credit && this.dice.oneIn(200)) {
      sales().cancelCompletedSale(invoiceId, this.name);
    }
  }

  closeShift(): void {
    ExpenseService.getInstance().save({
      expenseTypeName: 'Transport',
      amount: this.dice.between(8, 60) * 10,
      paymentMode: this.dice.pick(['CASH', 'UPI']),
      expenseDate: Date.now(),
    });
    cashSessions().close({ denominations: { total: expectedCash() }, userId: this.name });
  }

  private paymentOf(total: number): Payment {
    const paymentMode = this.dice.pick(PAYMENT_MODES);
    if (paymentMode === 'SPLIT') {
      const cashAmount = Math.floor(total / 2);
      return { paymentMode, cashAmount, upiAmount: total - cashAmount };
    }
    return {
      paymentMode,
      discount: this.dice.oneIn(8) ? { discountType: 'PERCENTAGE', discountValue: this.dice.pick([5, 10]) } : null,
      receivedAmount: paymentMode === 'CASH' ? Math.ceil(total / 100) * 100 : undefined,
    };
  }
}
