import { createCanvas, loadImage } from '@napi-rs/canvas';
import { zplToBase64MultipleAsync } from 'zpl-renderer-js';
import { MILLIMETRES_PER_INCH } from '#common/labels/printer-dots';
import { readBarcodesIn } from './barcode-reader.ts';

/** A dark dot, in millimetres from the picture's corner. */
export interface Ink {
  x: number;
  y: number;
}

/** Draws label jobs on a roll of that size, and answers what a scanner reads from the pictures. */
export async function scanLabels(jobs: string[], widthMm: number, heightMm: number, dpi = 203) {
  const pictures = await drawLabels(jobs.join(''), widthMm, heightMm, dpi);
  return (await Promise.all(pictures.map(readBarcodesIn))).flat();
}

/** The ink of a job's first row. */
export async function inkOfLabels(job: string, widthMm: number, heightMm: number, dpi: number): Promise<Ink[]> {
  const [picture = Buffer.alloc(0)] = await drawLabels(job, widthMm, heightMm, dpi);
  return inkOfPicture(picture, () => MILLIMETRES_PER_INCH / dpi);
}

export async function inkOfPicture(picture: Buffer, millimetresPerPixel: (width: number) => number): Promise<Ink[]> {
  const image = await loadImage(picture);
  const { width, height } = image;
  const surface = createCanvas(width, height).getContext('2d');
  surface.drawImage(image, 0, 0);
  const { data } = surface.getImageData(0, 0, width, height);
  const size = millimetresPerPixel(width);
  const ink: Ink[] = [];
  for (let pixel = 0; pixel < width * height; pixel += 1) {
    if (Math.max(...data.subarray(4 * pixel, 4 * pixel + 3)) < 128) {
      ink.push({ x: (pixel % width) * size, y: Math.floor(pixel / width) * size });
    }
  }
  return ink;
}

/** The ink that has none of the other's within a millimetre. */
export function strayInk(ink: Ink[], other: Ink[]): Ink[] {
  const squares = Map.groupBy(other, ({ x, y }) => `${Math.floor(x)} ${Math.floor(y)}`);
  const steps = [0, -1, 1];
  const hasNeighbour = ({ x, y }: Ink) =>
    steps.some((across) =>
      steps.some((down) =>
        squares
          .get(`${Math.floor(x) + across} ${Math.floor(y) + down}`)
          ?.some((dot) => Math.hypot(dot.x - x, dot.y - y) <= 1),
      ),
    );
  return ink.filter((dot) => !hasNeighbour(dot));
}

async function drawLabels(zpl: string, widthMm: number, heightMm: number, dpi: number): Promise<Buffer[]> {
  // The renderer counts whole dots to a millimetre, and centres a print that is narrower than its sheet.
  const dotsPerMm = Math.round(dpi / MILLIMETRES_PER_INCH);
  const stretch = dpi / MILLIMETRES_PER_INCH / dotsPerMm;
  const pictures = await zplToBase64MultipleAsync(zpl, widthMm * stretch, heightMm * stretch, dotsPerMm);
  return pictures.map((picture) => Buffer.from(picture, 'base64'));
}
