/*
 * Finds and maintains reference entries. Changing or deleting one needs the version the caller
 * expects, so keep the version from the last answer.
 */
import type { Master, MasterChanges, MasterInput, MasterSearchInput, MasterUsage } from '#common/catalogue/master';

export interface MastersApi {
  search(input: MasterSearchInput): Master[];
  getById(id: string): Master | null;
  create(input: MasterInput): Master;
  update(id: string, input: MasterChanges, expectedVersion: number): Master;
  getUsage(id: string): MasterUsage;
  delete(id: string, expectedVersion: number): Master;
}
