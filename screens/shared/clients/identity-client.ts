import { Injectable } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { GroupClient } from './group-client';

type Api = DesktopBridge['identity'];

@Injectable({ providedIn: 'root' })
export class IdentityClient extends GroupClient<'identity'> {
  protected readonly group = 'identity';
  protected readonly missingMessage = 'Identity generation requires the Ormida desktop application.';

  readonly generate: Api['generate'] = (entityType) => this.api.generate(entityType);
  readonly getStatus: Api['getStatus'] = (entityType) => this.api.getStatus(entityType);
  readonly listStatuses: Api['listStatuses'] = () => this.api.listStatuses();
}
