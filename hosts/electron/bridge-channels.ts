/** The bridge's own channel name travels as the first argument, so that the core has one entrance to guard. */
export const REQUEST_CHANNEL = 'ormida:request';
export const MESSAGE_CHANNEL = 'ormida:message';
export const PART_CHANNEL = 'ormida:part';

/** Instead of a reply, the id under which its parts are fetched. */
export interface PartsFollow {
  answerId: number;
}

/** After the last part comes null. */
export type PartReply = { ok: true; part: Uint8Array | null } | { ok: false; failure: string };
