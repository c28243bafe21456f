/*
 * Forwards supplier and supplier payment calls to the desktop bridge, typed by the bridge's own
 * signatures. Search and the calls that change a supplier record go through whileLoading; the
 * reads by id and the payment calls go straight to this.api.
 */
import { Injectable } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { LoadingClient } from './group-client';

type Api = DesktopBridge['suppliers'];

@Injectable({ providedIn: 'root' })
export class SupplierClient extends LoadingClient<'suppliers'> {
  protected readonly group = 'suppliers';
  protected readonly missingMessage = 'Supplier management requires Ormida Desktop.';

  readonly search: Api['search'] = (filter = {}) => this.whileLoading((api) => api.search(filter));
  /**
   * Async makes a throw from this.api reach the caller as a rejected promise, as with the other
   * direct calls below.
   */
  readonly getById: Api['getById'] = async (id) => this.api.getById(id);
  readonly create: Api['create'] = (input) => this.whileLoading((api) => api.create(input));
  readonly update: Api['update'] = (id, input, expectedVersion) =>
    this.whileLoading((api) => api.update(id, input, expectedVersion));
  readonly getUsage: Api['getUsage'] = async (id) => this.api.getUsage(id);
  /**
   * Passes the expected version on unchanged, as update does; nothing is compared here.
   */
  readonly delete: Api['delete'] = (id, expectedVersion) => this.whileLoading((api) => api.delete(id, expectedVersion));
  readonly getCurrentBalance: Api['getCurrentBalance'] = async (id) => this.api.getCurrentBalance(id);
  readonly listPayments: Api['listPayments'] = async (id) => this.api.listPayments(id);
  readonly createPayment: Api['createPayment'] = async (input) => this.api.createPayment(input);
  readonly choosePaymentReference: Api['choosePaymentReference'] = async () => this.api.choosePaymentReference();
  readonly openPaymentReference: Api['openPaymentReference'] = async (filePath) =>
    this.api.openPaymentReference(filePath);
}
