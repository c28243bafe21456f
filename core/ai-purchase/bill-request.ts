import { extname } from 'node:path';
import type { AiExtractRequest, BillFile } from '#common/purchases/ai-bill';
import { billPrompt } from './bill-prompt.ts';

const PDF = 'application/pdf';
const MEDIA_TYPES: Partial<Record<string, string>> = { '.png': 'image/png', '.webp': 'image/webp', '.pdf': PDF };

const TEXT = { type: 'string' };
const TEXTS = { type: 'array', items: TEXT };
const NUMBER = { type: 'number' };
const INTEGER = { type: 'integer' };

const LINE_SCHEMA = closedObject({
  sl: INTEGER,
  description: TEXT,
  suggestedProductName: TEXT,
  modelNames: TEXTS,
  colorNames: TEXTS,
  sizeNames: TEXTS,
  quantity: NUMBER,
  purchasePrice: NUMBER,
  total: NUMBER,
  confidence: NUMBER,
  page: INTEGER,
});

const BILL_SCHEMA = closedObject({
  supplierName: TEXT,
  invoiceNumber: TEXT,
  purchaseDate: TEXT,
  lines: { type: 'array', items: LINE_SCHEMA },
});

/** The JSON body that asks one model to read the bill. */
export function billRequestBody(request: AiExtractRequest, model: string): string {
  const content = [{ type: 'input_text', text: billPrompt(request) }, ...request.files.map(toContentItem)];
  return JSON.stringify({
    model,
    input: [{ role: 'user', content }],
    text: { format: { type: 'json_schema', name: 'ormida_purchase_bill', strict: true, schema: BILL_SCHEMA } },
  });
}

function closedObject(properties: Record<string, object>): object {
  return { type: 'object', additionalProperties: false, required: Object.keys(properties), properties };
}

function toContentItem(file: BillFile): object {
  const mediaType = file.mimeType || mimeFromName(file.name);
  const dataUrl = `data:${mediaType};base64,${file.dataBase64}`;
  if (mediaType === PDF || mimeFromName(file.name) === PDF) {
    return { type: 'input_file', filename: file.name, file_data: dataUrl };
  }
  return { type: 'input_image', image_url: dataUrl, detail: 'high' };
}

function mimeFromName(name: string): string {
  return MEDIA_TYPES[extname(name).toLowerCase()] ?? 'image/jpeg';
}
