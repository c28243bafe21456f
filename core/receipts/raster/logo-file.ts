import { readFileSync, statSync } from 'node:fs';
import type { Image } from '@napi-rs/canvas';
import { drawing } from './drawing.ts';

export interface Size {
  width: number;
  height: number;
}

/** A picture with its upright size. */
export interface Logo extends Size {
  image: Image;
}

/** Twice a telephone's photo. A decoded pixel takes four bytes, however small its file is. */
const MOST_PIXELS = 25_000_000;

const NO_PICTURE = 'The logo is not a readable PNG or JPEG picture. Choose another file.';

const PNG_START = Buffer.from('89504e470d0a1a0a0000000d49484452', 'hex');
const JPEG_START = Buffer.from('ffd8', 'hex');
/** The markers C0 to CF open a frame, but for these three. */
const JPEG_TABLE_MARKERS = [0xc4, 0xc8, 0xcc];
/** Nothing belongs to these. Taken for a length, the next bytes would lead past the frame that is decoded. */
const isLoneJpegMarker = (marker: number): boolean => marker <= 0x01 || (marker >= 0xd0 && marker <= 0xd9);

const JPEG_EXIF_MARKER = 0xe1;
/** The Exif entries, in either byte order, of a photo that lies on its side in its file. */
const ENTRIES_OF_TURNED_PHOTOS = [5, 6, 7, 8].flatMap((orientation) => [
  Buffer.of(0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation),
  Buffer.of(0x12, 0x01, 3, 0, 1, 0, 0, 0, orientation, 0),
]);

/** Raises unless receipts can print this data URL or file. */
export function checkLogo(source: string): void {
  const bytes = pictureBytes(source);
  if (!declaredSize(bytes) || !decode(bytes)) throw new Error(NO_PICTURE);
}

export function loadLogo(source: string): Logo {
  const bytes = pictureBytes(source);
  const image = decode(bytes);
  if (!image) throw new Error('Image is empty.');
  // A photo is drawn upright from the start, but the image gives its upright size only later.
  const { width, height } = declaredSize(bytes) ?? image;
  return { image, width, height };
}

function decode(bytes: Buffer): Image | undefined {
  const size = declaredSize(bytes);
  if (size && size.width * size.height > MOST_PIXELS) {
    throw new Error(`The logo is too large: ${size.width} × ${size.height} pixels. Use at most 5000 × 5000.`);
  }
  const image = new (drawing().Image)();
  // Always as bytes: given a text, the decoder would also fetch an address from the network.
  if (bytes.length > 0) image.src = bytes;
  return image.width > 0 && image.height > 0 ? image : undefined;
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

/** The upright size by the header of a PNG or JPEG file. */
function declaredSize(bytes: Buffer): Size | undefined {
  const startsWith = (start: Buffer): boolean => bytes.subarray(0, start.length).equals(start);
  if (startsWith(PNG_START) && bytes.length >= 24) {
    return { width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) };
  }
  return startsWith(JPEG_START) ? jpegFrameSize(bytes) : undefined;
}

function jpegFrameSize(bytes: Buffer): Size | undefined {
  let at = JPEG_START.length;
  let isTurned = false;
  while (at + 9 <= bytes.length) {
    const marker = bytes.readUInt8(at + 1);
    if (bytes[at] !== 0xff || marker === 0xff) {
      at += 1;
    } else if (isLoneJpegMarker(marker)) {
      at += 2;
    } else if (marker >> 4 === 0xc && !JPEG_TABLE_MARKERS.includes(marker)) {
      const [height, width] = [bytes.readUInt16BE(at + 5), bytes.readUInt16BE(at + 7)];
      return isTurned ? { width: height, height: width } : { width, height };
    } else {
      const end = at + 2 + bytes.readUInt16BE(at + 2);
      const segment = bytes.subarray(at, end);
      isTurned ||= marker === JPEG_EXIF_MARKER && ENTRIES_OF_TURNED_PHOTOS.some((entry) => segment.includes(entry));
      at = end;
    }
  }
  return undefined;
}
