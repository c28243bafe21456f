import { createRequire } from 'node:module';
import type * as Canvas from '@napi-rs/canvas';

export const DRAWING_BACKEND = '@napi-rs/canvas';

const require = createRequire(import.meta.url);

/** Loading the library reads the system's fonts, so it waits for the first receipt instead of slowing the start. */
export function drawing(): typeof Canvas {
  return require('@napi-rs/canvas');
}

export function newSurface(width: number, height: number): Canvas.SKRSContext2D {
  return drawing().createCanvas(width, height).getContext('2d');
}

let scratch: Canvas.SKRSContext2D | undefined;

/**
 * A blank surface that is good until the next call. The collector does not see a surface's pixels, so a new one for
 * every text would hold on to memory for hundreds of receipts.
 */
export function scratchSurface(width: number, height: number): Canvas.SKRSContext2D {
  scratch ??= newSurface(width, height);
  Object.assign(scratch.canvas, { width, height });
  return scratch;
}
