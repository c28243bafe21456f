import { Injectable } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { GroupClient } from '#screens/shared/clients/group-client';

type Api = DesktopBridge['pos'];

/** Bills, payments and exchanges in the desktop core. */
@Injectable({ providedIn: 'root' })
export class PosSalesClient extends GroupClient<'pos'> {
  protected readonly group = 'pos';
  protected readonly missingMessage = 'POS payment requires Ormida Desktop.';

  readonly complete: Api['completeSale'] = async (request) => this.api.completeSale(request);
  readonly replaceCompletedSale: Api['replaceCompletedSale'] = async (saleId, request) =>
    this.api.replaceCompletedSale(saleId, request);
  readonly lookupSaleByReceipt: Api['lookupSaleByReceipt'] = async (value) => this.api.lookupSaleByReceipt(value);
  readonly cancelCompletedSale: Api['cancelCompletedSale'] = async (saleId, userId = null) =>
    this.api.cancelCompletedSale(saleId, userId);
  readonly completedBillCount: Api['completedBillCount'] = async () => this.api.completedBillCount();

  readonly createBill: Api['createBill'] = async (request) => this.api.createBill(request);
  readonly paymentQueue: Api['paymentQueue'] = async (search = '') => this.api.paymentQueue(search);
  readonly getSale: Api['getSale'] = async (saleId) => this.api.getSale(saleId);
  readonly recordPayment: Api['recordPayment'] = async (request) => this.api.recordPayment(request);
  readonly cancelSale: Api['cancelSale'] = async (saleId, userId = null) => this.api.cancelSale(saleId, userId);

  readonly lookupExchangeSale: Api['lookupExchangeSale'] = async (value) => this.api.lookupExchangeSale(value);
  readonly confirmExchange: Api['confirmExchange'] = async (request) => this.api.confirmExchange(request);
  readonly lookupExchangeCredit: Api['lookupExchangeCredit'] = async (value) => this.api.lookupExchangeCredit(value);
  readonly reserveExchangeCredit: Api['reserveExchangeCredit'] = async (request) =>
    this.api.reserveExchangeCredit(request);
  readonly releaseExchangeCredit: Api['releaseExchangeCredit'] = async (token, userId = null) =>
    this.api.releaseExchangeCredit(token, userId);

  readonly reprintLastBill: Api['reprintLastBill'] = async () => this.api.reprintLastBill();
  readonly reprintSale: Api['reprintSale'] = async (saleId) => this.api.reprintSale(saleId);

  readonly getSettings: Api['getSettings'] = async () => this.api.getSettings();
  readonly saveSettings: Api['saveSettings'] = async (settings) => this.api.saveSettings(settings);
  readonly manualItemSuggestions: Api['manualItemSuggestions'] = async (query) => this.api.manualItemSuggestions(query);
  readonly onSalesEvent: Api['onSalesEvent'] = (listener) => this.api.onSalesEvent(listener);
}
