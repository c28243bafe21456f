/*
 * Generates an identity code for one entity type and reports the status of such types.
 */
import type { IdentityCode, IdentityEntityType, IdentityStatus } from '../../identity-codes.ts';

export interface IdentityApi {
  generate(entityType: IdentityEntityType): IdentityCode;
  getStatus(entityType: IdentityEntityType): IdentityStatus;
  listStatuses(): IdentityStatus[];
}
