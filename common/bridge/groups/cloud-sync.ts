import type { ShopInfrastructureStatus } from '../../network/infrastructure-status.ts';

export interface CloudSyncApi {
  getStatus(): ShopInfrastructureStatus;
}
