import { Injectable } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { LoadingClient } from './group-client';

type Api = DesktopBridge['masters'];

@Injectable({ providedIn: 'root' })
export class MasterClient extends LoadingClient<'masters'> {
  protected readonly group = 'masters';
  protected readonly missingMessage = 'Master management requires Ormida Desktop.';

  readonly search: Api['search'] = (input) => this.whileLoading((api) => api.search(input));
  readonly getById: Api['getById'] = async (id) => this.api.getById(id);
  readonly create: Api['create'] = (input) => this.whileLoading((api) => api.create(input));
  readonly update: Api['update'] = (id, input, expectedVersion) =>
    this.whileLoading((api) => api.update(id, input, expectedVersion));
  readonly getUsage: Api['getUsage'] = async (id) => this.api.getUsage(id);
  readonly delete: Api['delete'] = (id, expectedVersion) => this.whileLoading((api) => api.delete(id, expectedVersion));
}
