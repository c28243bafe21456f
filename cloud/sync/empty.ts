import { hostDevice } from '../devices.ts';
import type { Caller } from '../http/route.ts';
import { Refusal } from '../refusal.ts';

/** Forgets the business data, and keeps the users and computers. No computer can do this to an off-site service. */
export function emptyBusinessCopy({ database, device, embedded }: Caller): object {
  if (!embedded || hostDevice(database)?.id !== device.id) {
    throw new Refusal(403, 'Only the computer that runs this cloud service can empty its business data.');
  }
  database.exec('DELETE FROM sync_events');
  return {};
}
