/*
 * Forwards product and SKU calls to the products group of the desktop bridge. Each signature is
 * taken from the bridge type, so a change there surfaces here when compiling. Search, create and
 * update go through whileLoading, while the other calls use this.api directly.
 */
import { Injectable } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { LoadingClient } from './group-client';

type Api = DesktopBridge['products'];

@Injectable({ providedIn: 'root' })
export class ProductClient extends LoadingClient<'products'> {
  protected readonly group = 'products';
  protected readonly missingMessage = 'Product management requires Ormida Desktop.';

  readonly search: Api['search'] = (filter = {}) => this.whileLoading((api) => api.search(filter));
  /**
   * Because the function is async, anything thrown while reaching this.api becomes a rejected
   * promise.
   */
  readonly getById: Api['getById'] = async (id) => this.api.getById(id);
  readonly create: Api['create'] = (input) => this.whileLoading((api) => api.create(input));
  readonly update: Api['update'] = (id, input, expectedVersion) =>
    this.whileLoading((api) => api.update(id, input, expectedVersion));
  readonly getDeletePreview: Api['deletePreview'] = async (productId) => this.api.deletePreview(productId);
  readonly deleteUnused: Api['deleteUnused'] = async (productId) => this.api.deleteUnused(productId);
  readonly getSkus: Api['getSkus'] = async (productId) => this.api.getSkus(productId);
  readonly createVariantSku: Api['createVariantSku'] = async (productId, variant) =>
    this.api.createVariantSku(productId, variant);
}
