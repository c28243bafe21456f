import { Injectable, signal } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { PrintResult } from '#common/sales/print-result';
import { GroupClient } from '#screens/shared/clients/group-client';

type Api = DesktopBridge['pos'];
type Printed = PrintResult | { print: PrintResult } | { printSucceeded: boolean };

/** Bills, payments and exchanges in the desktop core. */
@Injectable({ providedIn: 'root' })
export class PosSalesClient extends GroupClient<'pos'> {
  protected readonly group = 'pos';
  protected readonly missingMessage = 'POS payment requires Ormida Desktop.';

  readonly lastPrintFailed = signal(false);

  readonly complete: Api['completeSale'] = async (request) => this.notePrint(await this.api.completeSale(request));
  readonly replaceCompletedSale: Api['replaceCompletedSale'] = async (saleId, request) =>
    this.notePrint(await this.api.replaceCompletedSale(saleId, request));
  readonly findBillByKey: Api['findBillByKey'] = async (billKey) => this.api.findBillByKey(billKey);
  readonly lookupSaleByReceipt: Api['lookupSaleByReceipt'] = async (value) => this.api.lookupSaleByReceipt(value);
  readonly cancelCompletedSale: Api['cancelCompletedSale'] = async (saleId, userId = null) =>
    this.api.cancelCompletedSale(saleId, userId);
  readonly completedBillCount: Api['completedBillCount'] = async () => this.api.completedBillCount();

  readonly createBill: Api['createBill'] = async (request) => this.notePrint(await this.api.createBill(request));
  readonly paymentQueue: Api['paymentQueue'] = async (search = '') => this.api.paymentQueue(search);
  readonly getSale: Api['getSale'] = async (saleId) => this.api.getSale(saleId);
  readonly recordPayment: Api['recordPayment'] = async (request) =>
    this.notePrint(await this.api.recordPayment(request));
  readonly cancelSale: Api['cancelSale'] = async (saleId, userId = null) => this.api.cancelSale(saleId, userId);

  readonly lookupExchangeSale: Api['lookupExchangeSale'] = async (value) => this.api.lookupExchangeSale(value);
  readonly confirmExchange: Api['confirmExchange'] = async (request) =>
    this.notePrint(await this.api.confirmExchange(request));
  readonly lookupExchangeCredit: Api['lookupExchangeCredit'] = async (value) => this.api.lookupExchangeCredit(value);
  readonly reserveExchangeCredit: Api['reserveExchangeCredit'] = async (request) =>
    this.api.reserveExchangeCredit(request);
  readonly releaseExchangeCredit: Api['releaseExchangeCredit'] = async (token, userId = null) =>
    this.api.releaseExchangeCredit(token, userId);

  readonly reprintLastBill: Api['reprintLastBill'] = async () => this.notePrint(await this.api.reprintLastBill());

  readonly getSettings: Api['getSettings'] = async () => this.api.getSettings();
  readonly saveSettings: Api['saveSettings'] = async (settings) => this.api.saveSettings(settings);
  readonly manualItemSuggestions: Api['manualItemSuggestions'] = async (query) => this.api.manualItemSuggestions(query);
  readonly onSalesEvent: Api['onSalesEvent'] = (listener) => this.api.onSalesEvent(listener);

  async hasReceiptPrinter(): Promise<boolean> {
    return (await this.api.getPrintingConfiguration()).defaultReceiptPrinterId !== null;
  }

  private notePrint<Answer extends Printed>(answer: Answer): Answer {
    this.lastPrintFailed.set(!wasPrinted(answer));
    return answer;
  }
}

function wasPrinted(answer: Printed): boolean {
  if ('printSucceeded' in answer) {
    return answer.printSucceeded;
  }
  return 'print' in answer ? answer.print.success : answer.success;
}
