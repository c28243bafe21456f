import type { LogoFit } from '#common/receipts/bill-design';
import type { ReceiptLine } from '#common/receipts/receipt-view';
import { rasterCommand, thresholdPixels, type RasterBitmap } from './bitmap.ts';
import { newSurface } from './drawing.ts';
import { loadLogo, type Logo, type Size } from './logo-file.ts';

const INK_THRESHOLD = 160;
const FAINTEST_ALPHA = 64;
const SMALLEST_BOX = 8;

/** No receipt is wider. A larger picture is brought down to this before anything else is done with it. */
const LARGEST_KEPT = { width: 768, height: 4096 };

interface Picture {
  source: string;
  /** As the file gives it. */
  size: Size;
  logo: Logo;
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
      const { logo, commands } = this.load(imageSrc);
      if (!commands.has(key)) commands.set(key, rasterCommand(fittedBitmap(logo, box, imageFit)));
      return commands.get(key);
    } catch {
      return undefined;
    }
  }
}

function decode(source: string): Picture {
  const original = loadLogo(source);
  const size = { width: original.width, height: original.height };
  const isLarge = size.width > LARGEST_KEPT.width || size.height > LARGEST_KEPT.height;
  const { width, height } = isLarge ? resizedFor(size, LARGEST_KEPT, 'CONTAIN') : size;
  const surface = newSurface(width, height);
  surface.imageSmoothingQuality = 'medium';
  surface.drawImage(original.image, 0, 0, width, height);
  const imageSrc = surface.canvas.toDataURL('image/png');
  return { source, size, logo: isLarge ? loadLogo(imageSrc) : original, imageSrc, commands: new Map() };
}

function fittedBitmap(logo: Logo, box: Size, fit: LogoFit): RasterBitmap {
  const resized = resizedFor(logo, box, fit);
  const { width, height } = fit === 'COVER' ? box : resized;
  const surface = newSurface(width, height);
  surface.imageSmoothingQuality = 'high';
  const left = Math.floor((resized.width - width) / 2);
  const top = Math.floor((resized.height - height) / 2);
  surface.drawImage(logo.image, -left, -top, resized.width, resized.height);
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
