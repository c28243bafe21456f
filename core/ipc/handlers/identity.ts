/*
 * Hands out identity codes and their status, after checking that the entity type is a known one.
 */
import type { IdentityEntityType } from '#common/identity-codes';
import { IdentityService, isIdentityEntityType } from '#core/identity/identity-service';
import { HandlerRegistry } from '../handler-registry.ts';

function requireEntityType(value: unknown): IdentityEntityType {
  if (!isIdentityEntityType(value)) {
    // `String` makes the refused value readable whatever its type, so null and undefined show up
    // in the message too.
    throw new Error(`Invalid identity entity type: ${String(value)}`);
  }
  return value;
}

export function registerIdentityIpcHandlers(): void {
  const identity = IdentityService.getInstance();

  HandlerRegistry.getInstance().handleGroup('identity', {
    generate: (entityType) => identity.generate(requireEntityType(entityType)),
    getStatus: (entityType) => identity.getStatus(requireEntityType(entityType)),
    listStatuses: () => identity.listStatuses(),
  });
}
