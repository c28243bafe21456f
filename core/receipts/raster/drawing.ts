import { createRequire } from 'node:module';
import type * as Canvas from '@napi-rs/canvas';
import { backgroundThreads } from '#core/database/background-threads';

export const DRAWING_BACKEND = '@napi-rs/canvas';

const require = createRequire(import.meta.url);

let library: typeof Canvas | undefined;

/** Loading the library reads the system's fonts, so it waits for the first receipt instead of slowing the start. */
export function drawing(): typeof Canvas {
  return (library ??= require('@napi-rs/canvas') as typeof Canvas);
}

export const DRAWING_TASKS = { readFonts: () => void newSurface(1, 1).fillText('₹', 0, 0) };
const inBackground = backgroundThreads.callerOf<typeof DRAWING_TASKS>();

/** The fonts are read once for the whole process, so a drawing that can wait lets another thread read them. */
export async function prepareDrawing(): Promise<void> {
  if (!library) {
    await inBackground('readFonts').catch(() => undefined);
  }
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
