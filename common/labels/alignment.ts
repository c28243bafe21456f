import type { LabelField } from './layout.ts';

type Alignment = LabelField['alignment'] | LabelField['verticalAlignment'];

/** How far content moves into its box, across or down. Content larger than the box stays at the start. */
export function alignmentOffset(alignment: Alignment, boxSize: number, contentSize: number): number {
  const room = Math.max(0, boxSize - contentSize);
  if (alignment === 'RIGHT' || alignment === 'BOTTOM') {
    return room;
  }
  return alignment === 'CENTER' || alignment === 'MIDDLE' ? Math.floor(room / 2) : 0;
}
