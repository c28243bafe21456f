import { readFileSync, statSync } from 'node:fs';
import type { Image } from '@napi-rs/canvas';
import type { LogoFit } from '#common/receipts/bill-design';
import type { ReceiptLine } from '#common/receipts/receipt-view';
import { rasterCommand, thresholdPixels, type RasterBitmap } from './bitmap.ts';
import { drawing, newSurface } from './drawing.ts';

const INK_THRESHOLD = 160;
const FAINTEST_ALPHA = 64;
const SMALLEST_BOX = 8;

interface Size {
  width: number;
  height: number;
}

interface Picture {
  source: string;
  image: Image;
  /** The picture as a PNG data URL. */
  imageSrc: string;
  /** Its raster commands, by box and fit. */
  commands: Map<string, Buffer>;
}

/** Decodes the shop's logo once and turns it into dots once for each size. A shop has one logo, so one is kept. */
export class LogoPictures {
  private kept: Picture | undefined;

  /** From a data URL or a file path. Raises when there is no picture; a failure is not remembered. */
  load(source: string): Picture {
    if (this.kept?.source !== source && this.kept?.imageSrc !== source) this.kept = decode(source);
    return this.kept;
  }

  /** The raster command of a line's picture, or nothing when it cannot be made. */
  imageRaster(line: ReceiptLine): Buffer | undefined {
    const { imageSrc, imageWidth = 120, imageHeight = 60, imageScale = 1, imageFit = 'CONTAIN' } = line;
    if (!imageSrc) return undefined;
    const side = (dots: number): number => Math.max(SMALLEST_BOX, Math.round(dots * imageScale));
    const box = { width: side(imageWidth), height: side(imageHeight) };
    const key = `${box.width} ${box.height} ${imageFit}`;
    try {
      const { image, commands } = this.load(imageSrc);
      if (!commands.has(key)) commands.set(key, rasterCommand(fittedBitmap(image, box, imageFit)));
      return commands.get(key);
    } catch {
      return undefined;
    }
  }
}

function decode(source: string): Picture {
  const image = new (drawing().Image)();
  const bytes = pictureBytes(source);
  // Always as bytes: given a text, the decoder would also fetch an address from the network.
  if (bytes.length > 0) image.src = bytes;
  if (!(image.width > 0 && image.height > 0)) throw new Error('Image is empty.');
  const surface = newSurface(image.width, image.height);
  surface.drawImage(image, 0, 0);
  return { source, image, imageSrc: surface.canvas.toDataURL('image/png'), commands: new Map() };
}

function pictureBytes(source: string): Buffer {
  if (!source.startsWith('data:')) {
    return statSync(source, { throwIfNoEntry: false })?.isFile() ? readFileSync(source) : Buffer.alloc(0);
  }
  const contentStart = source.indexOf(',') + 1;
  const content = source.slice(contentStart);
  const isBase64 = /;base64,$/i.test(source.slice(0, contentStart));
  return isBase64 ? Buffer.from(content, 'base64') : Buffer.from(decodeURIComponent(content));
}

function fittedBitmap(image: Image, box: Size, fit: LogoFit): RasterBitmap {
  const resized = resizedFor(image, box, fit);
  const { width, height } = fit === 'COVER' ? box : resized;
  const surface = newSurface(width, height);
  surface.imageSmoothingQuality = 'high';
  const left = Math.floor((resized.width - width) / 2);
  const top = Math.floor((resized.height - height) / 2);
  surface.drawImage(image, -left, -top, resized.width, resized.height);
  return thresholdPixels(
    surface.getImageData(0, 0, width, height),
    (luminance, alpha) => alpha >= FAINTEST_ALPHA && luminance < INK_THRESHOLD,
  );
}

function resizedFor(picture: Size, box: Size, fit: LogoFit): Size {
  if (fit === 'STRETCH') return box;
  const ratios = [box.width / picture.width, box.height / picture.height];
  const scale = fit === 'COVER' ? Math.max(...ratios) : Math.min(...ratios);
  const scaled = (side: number): number => Math.max(1, Math.round(side * scale));
  return { width: scaled(picture.width), height: scaled(picture.height) };
}
