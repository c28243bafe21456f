import type { BillFile } from '#common/purchases/ai-bill';
import { base64Of } from '#screens/shared/format/base64';

const TEXT_EXTENSIONS = ['txt', 'csv', 'tsv'];
const MIME_TYPES = new Map([
  ['png', 'image/png'],
  ['webp', 'image/webp'],
  ['pdf', 'application/pdf'],
]);

export function isTextFile(file: File): boolean {
  return TEXT_EXTENSIONS.includes(extensionOf(file));
}

/** A spreadsheet's "Unicode text" is UTF-16, and begins with the mark that says so. Its plain CSV is Windows-1252. */
export async function textOf(file: File): Promise<string> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  if (bytes[0] === 0xff && bytes[1] === 0xfe) {
    return new TextDecoder('utf-16le').decode(bytes);
  }
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1252').decode(bytes);
  }
}

export async function toBillFile(file: File): Promise<BillFile> {
  const mimeType = file.type || (MIME_TYPES.get(extensionOf(file)) ?? 'image/jpeg');
  return { name: file.name, mimeType, dataBase64: await base64Of(file) };
}

function extensionOf({ name }: File): string {
  return name.slice(name.lastIndexOf('.') + 1).toLowerCase();
}
