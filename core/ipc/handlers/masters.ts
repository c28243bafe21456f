/*
 * Answers requests about master records by checking them and passing them to `dataRoute`. Updates
 * and deletions carry the version the page expects, so that the repository can detect a conflict.
 */
import { isMasterType } from '#common/catalogue/master';
import { requiredText } from '#core/repositories/field-rules';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { requireRecord, requireVersion } from '../argument-checks.ts';
import { HandlerRegistry } from '../handler-registry.ts';

const masterId = (id: string) => requiredText(id, 'Master ID');

/** A version below 1 is left to the repository, which answers it as a conflict. */
const masterVersion = (version: number) => requireVersion(version, 'A valid expected version is required.', -Infinity);

/**
 * Throws or returns nothing, so callers go on using their own input.
 */
function checkMasterType(masterType: unknown): void {
  if (!isMasterType(masterType)) {
    throw new Error(`Invalid master type: ${String(masterType)}`);
  }
}

export function registerMasterIpcHandlers(): void {
  const shop = ShopInfrastructureManager.getInstance();

  HandlerRegistry.getInstance().handleGroup('masters', {
    search(input) {
      // Must come first, because the next line reads a field of the input.
      requireRecord(input, 'Invalid master search input.');
      checkMasterType(input.masterType);
      return shop.dataRoute('masters', 'search', { input });
    },
    getById: (id) => shop.dataRoute('masters', 'get-by-id', { id: masterId(id) }),
    create(input) {
      requireRecord(input, 'Invalid master input.');
      checkMasterType(input.masterType);
      // Used for its refusal alone: the returned text is dropped and the input travels as the page
      // sent it.
      requiredText(input.name, 'Master name');
      return shop.dataRoute('masters', 'create', { input });
    },
    // The fields are checked in the order written, so with several faults the ID is reported
    // first, then the input, then the version.
    update: (id, input, version) =>
      shop.dataRoute('masters', 'update', {
        id: masterId(id),
        input: requireRecord(input, 'Invalid master update input.'),
        expectedVersion: masterVersion(version),
      }),
    getUsage: (id) => shop.dataRoute('masters', 'get-usage', { id: masterId(id) }),
    delete: (id, version) =>
      shop.dataRoute('masters', 'delete', { id: masterId(id), expectedVersion: masterVersion(version) }),
  });
}
