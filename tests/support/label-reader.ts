import { zplToBase64MultipleAsync } from 'zpl-renderer-js';
import { readBarcodesIn } from './barcode-reader.ts';

/** Draws label jobs on a roll of that size, and answers what a scanner reads from the pictures. */
export async function scanLabels(jobs: string[], widthMm: number, heightMm: number) {
  const pictures = await zplToBase64MultipleAsync(jobs.join(''), widthMm, heightMm);
  const symbols = await Promise.all(pictures.map((picture) => readBarcodesIn(Buffer.from(picture, 'base64'))));
  return symbols.flat();
}
