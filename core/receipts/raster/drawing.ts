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
