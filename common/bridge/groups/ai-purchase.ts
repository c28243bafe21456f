import type { AiBillExtraction, AiExtractRequest, AiReaderStatus } from '#common/purchases/ai-bill';

export interface AiPurchaseApi {
  getStatus(): AiReaderStatus;
  saveApiKey(value: string): AiReaderStatus;
  clearApiKey(): AiReaderStatus;
  extract(input: AiExtractRequest): AiBillExtraction;
}
