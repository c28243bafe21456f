import { withoutNoise } from '#common/money';
import { parseJson, sum, trimmedText } from '#common/plain-values';
import {
  type AiBillExtraction,
  type AiExtractRequest,
  type AiModelChoice,
  type AiReaderStatus,
  type BillFile,
  DEFAULT_ZIDA_MODEL,
} from '#common/purchases/ai-bill';
import { singleInstance } from '#core/platform/single-instance';
import { maskKey, readKey, removeKey, writeKey } from './api-key-file.ts';
import { billRequestBody, billSchema } from './bill-request.ts';
import { requestOutputText } from './responses-client.ts';

const MAX_BILL_PAGES = 20;
const TRUSTED_MEAN_CONFIDENCE = 0.65;

/** Reads supplier bills with the AI service, and keeps this computer's key to it. */
export class AiPurchaseService {
  private readonly zidaModel = process.env['OPENAI_PURCHASE_ZIDA_MODEL'] || DEFAULT_ZIDA_MODEL;
  private readonly deverModel = process.env['OPENAI_PURCHASE_DEVER_MODEL'] || 'gpt-6-dever';

  static getInstance(): AiPurchaseService {
    return singleInstance(AiPurchaseService);
  }

  status(): AiReaderStatus {
    const key = readKey();
    return {
      configured: key !== null,
      maskedKey: key === null ? '' : maskKey(key),
      model: `Auto (${this.zidaModel} → ${this.deverModel})`,
    };
  }

  saveApiKey(value: string): AiReaderStatus {
    const key = trimmedText(value);
    if (!key) {
      throw new Error('OpenAI API key is required.');
    }
    writeKey(key);
    return this.status();
  }

  clearApiKey(): AiReaderStatus {
    removeKey();
    return this.status();
  }

  extract(
    files: BillFile[],
    productNames: string[] = [],
    colorNames: string[] = [],
    sizeNames: string[] = [],
    modelChoice: AiModelChoice = 'AUTO',
  ): Promise<AiBillExtraction> {
    const request = { files, productNames, colorNames, sizeNames, modelChoice };
    switch (modelChoice) {
      case 'AUTO':
        return this.extractWithSecondOpinion(request);
      case 'DEVER':
        return extractWithModel(request, this.deverModel).catch(() => extractWithModel(request, this.zidaModel));
      default:
        return extractWithModel(request, this.zidaModel);
    }
  }

  /** The faster model reads first; the deeper one is asked only when that reading is missing or doubtful. */
  private async extractWithSecondOpinion(request: AiExtractRequest): Promise<AiBillExtraction> {
    const firstReading = await extractWithModel(request, this.zidaModel).catch(() => null);
    if (firstReading && isTrusted(firstReading)) {
      return firstReading;
    }
    try {
      return await extractWithModel(request, this.deverModel);
    } catch (failure) {
      if (firstReading) {
        return firstReading;
      }
      throw failure;
    }
  }
}

async function extractWithModel(request: AiExtractRequest, model: string): Promise<AiBillExtraction> {
  if (request.files.length === 0) {
    throw new Error('At least one bill image or PDF is required.');
  }
  if (request.files.length > MAX_BILL_PAGES) {
    throw new Error(`A maximum of ${MAX_BILL_PAGES} bill pages can be processed at once.`);
  }
  const key = readKey() ?? trimmedText(process.env['OPENAI_API_KEY']);
  if (!key) {
    throw new Error('OpenAI is not configured. Add an OpenAI API key in AI Purchase settings.');
  }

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

function isTrusted({ lines }: AiBillExtraction): boolean {
  return (
    lines.length > 0 && withoutNoise(sum(lines, (line) => line.confidence) / lines.length) >= TRUSTED_MEAN_CONFIDENCE
  );
}
