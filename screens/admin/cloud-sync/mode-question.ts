import type { MultiSystemConfiguration } from '#common/network/configuration';
import { systemModeOf } from './connection-form';

const LEAVES_SHOP =
  'This computer will leave the Main / Host and fill a database of its own from the cloud. It will look ' +
  'like the shop, but while the Main / Host is in use, bills made here will clash with the real ones and be lost. If ' +
  'anything was tried out here before this computer joined the shop, do a factory reset first: else it enters the ' +
  'shop’s books and logins.';
const DISCARDS_KEY = 'The connection key will be discarded.';
const STRANDS_COUNTERS = 'Every Additional System stops working until it is given the key of a running Main / Host.';
const REPLACES_KEY = 'The connection key will be replaced.';

/** What the user has to agree to before the applied setting gives way to the proposed one. Empty when nothing is at stake. */
export function modeQuestion(applied: MultiSystemConfiguration | null, proposed: MultiSystemConfiguration): string {
  if (!applied) {
    return '';
  }
  const [from, to] = [systemModeOf(applied), systemModeOf(proposed)];
  const changesKey = Boolean(applied.hubAuthSecret) && applied.hubAuthSecret !== proposed.hubAuthSecret?.trim();
  const keyChange = to === 'SINGLE_TERMINAL' ? DISCARDS_KEY : REPLACES_KEY;
  const consequences = [
    from === 'CLIENT' && to !== 'CLIENT' && LEAVES_SHOP,
    changesKey && keyChange,
    from === 'HOST' && (changesKey || to !== 'HOST') && STRANDS_COUNTERS,
  ].filter(Boolean);
  return consequences.length > 0 ? `${consequences.join(' ')} Apply this change?` : '';
}
