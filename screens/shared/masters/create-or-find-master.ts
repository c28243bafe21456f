import type { Master, MasterInput } from '#common/catalogue/master';
import type { MasterClient } from '../clients/master-client';
import { sameName } from '../format/names';

/** The screen's own list may end before the name, or be older than it. */
export async function createOrFindMaster(client: MasterClient, input: MasterInput): Promise<Master> {
  const { masterType, name } = input;
  try {
    return await client.create({ ...input, isActive: true });
  } catch (failure) {
    const found = await client.search({ masterType, query: name, includeInactive: false, limit: 500 });
    const existing = found.find((master) => sameName(master.name, name));
    if (!existing) {
      throw failure;
    }
    return existing;
  }
}
