/** The bridge's own channel name travels as the first argument, so that the core has one entrance to guard. */
export const REQUEST_CHANNEL = 'ormida:request';
export const MESSAGE_CHANNEL = 'ormida:message';
