import type { MessageBoxes } from '#screens/shared/dialogs/message-boxes';

const QUESTION = 'This design was changed elsewhere while it was open here. Replace it with yours?';

/** Asks before a save replaces a stored design that this window neither read nor wrote. */
export async function mayReplace(boxes: MessageBoxes, stored: unknown, known: unknown[]): Promise<boolean> {
  const text = JSON.stringify(stored);
  return known.some((design) => JSON.stringify(design) === text) || boxes.confirm(QUESTION, { danger: true });
}
