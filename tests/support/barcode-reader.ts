import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { prepareZXingModule, readBarcodes, type ReadResult } from 'zxing-wasm/reader';

// Left to itself the reader would download its engine.
const wasmFile = createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm');
prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(readFileSync(wasmFile)).buffer } });

/** What a scanner reads from the bytes of an image file. */
export function readBarcodesIn(image: Buffer): Promise<ReadResult[]> {
  return readBarcodes(image, { formats: ['EAN13', 'Code128', 'QRCode'] });
}
