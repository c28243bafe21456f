import type { BillFile } from '#common/purchases/ai-bill';
import { base64Of } from '#screens/shared/format/base64';
import type { BillLine } from '../rows/review-row';

const TEXT_EXTENSIONS = ['txt', 'csv', 'tsv'];
const MIME_TYPES = new Map([
  ['png', 'image/png'],
  ['webp', 'image/webp'],
  ['pdf', 'application/pdf'],
]);
const DECIMAL = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

export function isTextFile(file: File): boolean {
  return TEXT_EXTENSIONS.includes(extensionOf(file));
}

/** Lines of "SL, description, quantity, price", split at tabs or else at commas. Any other line is skipped. */
export function importText(text: string): BillLine[] {
  return text.split('\n').flatMap((rawLine) => {
    const line = rawLine.trim();
    const fields = line.split(line.includes('\t') ? '\t' : ',').map((field) => field.trim());
    const [sl, quantity, purchasePrice] = [numberIn(fields[0]), numberIn(fields[2]), numberIn(fields[3])];
    const isBillLine = [sl, quantity, purchasePrice].every(Number.isFinite);
    return isBillLine ? [{ sl, description: fields[1] ?? '', quantity, purchasePrice }] : [];
  });
}

export async function toBillFile(file: File): Promise<BillFile> {
  const mimeType = file.type || (MIME_TYPES.get(extensionOf(file)) ?? 'image/jpeg');
  return { name: file.name, mimeType, dataBase64: await base64Of(file) };
}

/** An empty field is 0; a missing one is no number. */
function numberIn(field: string | undefined): number {
  return field === '' || DECIMAL.test(field ?? '') ? Number(field) : Number.NaN;
}

function extensionOf({ name }: File): string {
  return name.slice(name.lastIndexOf('.') + 1).toLowerCase();
}
