/*
 * Decides which model reads a bill and whether a second one is asked, and turns the answer into a
 * checked bill. Each attempt builds its own request body, since the model's name is part of it,
 * and the bill that comes back names the model that gave it.
 */
import { withoutNoise } from '#common/money';
import { parseJson, sum } from '#common/plain-values';
import type { AiBillExtraction, AiExtractRequest } from '#common/purchases/ai-bill';
import { billRequestBody, billSchema } from './bill-request.ts';
import { requestOutputText } from './responses-client.ts';

/**
 * Compared with the plain average over the lines, so one poor line among good ones can pass: 0.9,
 * 0.7 and 0.4 average 0.67.
 */
const TRUSTED_MEAN_CONFIDENCE = 0.65;

export interface ReaderSettings {
  key: string;
  zidaModel: string;
  deverModel: string;
}

export function readBill(request: AiExtractRequest, settings: ReaderSettings): Promise<AiBillExtraction> {
  const { key, zidaModel, deverModel } = settings;
  switch (request.modelChoice) {
    case 'AUTO':
      return readWithSecondOpinion(request, settings);
    case 'DEVER':
      // The other model steps in only after a failure; a doubtful reading is kept. If both fail,
      // the second failure is raised.
      return readWithModel(request, deverModel, key).catch(() => readWithModel(request, zidaModel, key));
    default:
      return readWithModel(request, zidaModel, key);
  }
}

/** The faster model reads first; the deeper one is asked only when that reading is missing or doubtful. */
async function readWithSecondOpinion(request: AiExtractRequest, settings: ReaderSettings): Promise<AiBillExtraction> {
  const { key, zidaModel, deverModel } = settings;
  const firstReading = await readWithModel(request, zidaModel, key).catch(() => null);
  if (firstReading && isTrusted(firstReading)) {
    return firstReading;
  }
  try {
    return await readWithModel(request, deverModel, key);
  } catch (failure) {
    if (firstReading) {
      // A doubtful reading is still worth more than an error.
      return firstReading;
    }
    throw failure;
  }
}

async function readWithModel(request: AiExtractRequest, model: string, key: string): Promise<AiBillExtraction> {
  const output = await requestOutputText(billRequestBody(request, model), key);
  if (!output) {
    throw new Error('OpenAI returned no purchase extraction result.');
  }
  const bill = billSchema.safeParse(parseJson(output)).data;
  if (!bill) {
    throw new Error('OpenAI returned an invalid purchase extraction result. Please process the bill again.');
  }
  return { ...bill, usedModel: model };
}

/**
 * A bill without lines is never trusted, and the length check also prevents a division by zero.
 */
function isTrusted({ lines }: AiBillExtraction): boolean {
  return (
    lines.length > 0 && withoutNoise(sum(lines, (line) => line.confidence) / lines.length) >= TRUSTED_MEAN_CONFIDENCE
  );
}
