/*
 * Describes the expected bill once and uses that description twice: as the JSON schema sent with
 * the request and as the check on the answer. A change to a member therefore changes both, and the
 * prompt's wording has to keep up.
 */
import { extname } from 'node:path';
import { z } from 'zod';
import type { AiExtractRequest, BillFile } from '#common/purchases/ai-bill';
import { billPrompt } from './bill-prompt.ts';

const PDF = 'application/pdf';
const MEDIA_TYPES: Partial<Record<string, string>> = { '.png': 'image/png', '.webp': 'image/webp', '.pdf': PDF };

const lineSchema = z.object({
  sl: z.int(),
  description: z.string(),
  suggestedProductName: z.string(),
  modelNames: z.array(z.string()),
  colorNames: z.array(z.string()),
  sizeNames: z.array(z.string()),
  quantity: z.number(),
  purchasePrice: z.number(),
  total: z.number(),
  confidence: z.number(),
  page: z.int(),
});

/** What the service is asked to answer, and what its answer is held to. */
export const billSchema = z.object({
  supplierName: z.string(),
  invoiceNumber: z.string(),
  purchaseDate: z.string(),
  lines: z.array(lineSchema),
});

/** The service's strict mode is given types and required members only. */
const { $schema: _dialect, ...BILL_SCHEMA } = z.toJSONSchema(billSchema, {
  override({ jsonSchema }) {
    // z.int() brings the limits of safe integers along as minimum and maximum, so they are removed
    // from the schema that is sent. The check of the answer keeps them.
    delete jsonSchema.minimum;
    delete jsonSchema.maximum;
  },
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

function toContentItem(file: BillFile): object {
  const mediaType = file.mimeType || mimeFromName(file.name);
  const dataUrl = `data:${mediaType};base64,${file.dataBase64}`;
  // Either sign of a PDF is enough, so one that came with another type is still sent as a file and
  // not as an image.
  if (mediaType === PDF || mimeFromName(file.name) === PDF) {
    return { type: 'input_file', filename: file.name, file_data: dataUrl };
  }
  return { type: 'input_image', image_url: dataUrl, detail: 'high' };
}

/**
 * "back.PNG" gives image/png; an unknown or missing extension counts as JPEG.
 */
function mimeFromName(name: string): string {
  return MEDIA_TYPES[extname(name).toLowerCase()] ?? 'image/jpeg';
}
