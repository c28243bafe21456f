/*
 * Forwards purchase calls to the desktop bridge, with signatures taken from its purchases group.
 * None of the calls goes through whileLoading or is async here, so an error thrown while reaching
 * this.api comes straight to the caller, not as a rejected promise.
 */
import { Injectable } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { GroupClient } from './group-client';

type Api = DesktopBridge['purchases'];

@Injectable({ providedIn: 'root' })
export class PurchaseClient extends GroupClient<'purchases'> {
  protected readonly group = 'purchases';
  protected readonly missingMessage =
    'Purchase desktop API is unavailable. Open Ormida ERP in the desktop application.';

  readonly search: Api['search'] = (filter = {}) => this.api.search(filter);
  readonly getById: Api['getById'] = (id) => this.api.getById(id);
  readonly save: Api['save'] = (input) => this.api.save(input);
  readonly deleteDraft: Api['deleteDraft'] = (id, expectedVersion) => this.api.deleteDraft(id, expectedVersion);
  readonly changeStatus: Api['changeStatus'] = (id, status, expectedVersion) =>
    this.api.changeStatus(id, status, expectedVersion);
}
