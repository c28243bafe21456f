/*
 * Keeps the API key and starts bill readings, but does no reading itself. A key is trimmed, stored
 * by the key file functions and read back from there on each use, so no copy stays in the
 * instance. A reading is checked for pages and a key first, and then goes to a worker thread
 * together with the key and both model names.
 */
import type { LongTexts } from '#common/bridge/long-texts';
import { trimmedText } from '#common/plain-values';
import {
  type AiBillExtraction,
  type AiModelChoice,
  type AiReaderStatus,
  type BillFile,
  DEFAULT_ZIDA_MODEL,
} from '#common/purchases/ai-bill';
import { singleInstance } from '#core/platform/single-instance';
import { maskKey, readKey, removeKey, writeKey } from './api-key-file.ts';
import { readOnOwnThread } from './reading-thread.ts';

const MAX_BILL_PAGES = 20;

/** Reads supplier bills with the AI service, and keeps this computer's key to it. */
export class AiPurchaseService {
  /**
   * Read once, when the instance is created; a later change of the environment has no effect on
   * it. An empty variable counts as unset.
   */
  private readonly zidaModel = process.env['OPENAI_PURCHASE_ZIDA_MODEL'] || DEFAULT_ZIDA_MODEL;
  private readonly deverModel = process.env['OPENAI_PURCHASE_DEVER_MODEL'] || 'gpt-6-dever';

  static getInstance(): AiPurchaseService {
    return singleInstance(AiPurchaseService);
  }

  status(): AiReaderStatus {
    const key = readKey();
    return {
      hasKey: key !== null || environmentKey() !== '',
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

  async extract(
    files: BillFile[],
    productNames: string[] = [],
    colorNames: string[] = [],
    sizeNames: string[] = [],
    modelChoice: AiModelChoice = 'AUTO',
    longTexts: LongTexts = new Map(),
  ): Promise<AiBillExtraction> {
    if (files.length === 0) {
      throw new Error('At least one bill image or PDF is required.');
    }
    if (files.length > MAX_BILL_PAGES) {
      throw new Error(`A maximum of ${MAX_BILL_PAGES} bill pages can be processed at once.`);
    }
    // A saved key wins. readKey answers null and not an empty text when there is none, which is
    // what lets "??" move on to the environment.
    const key = readKey() ?? environmentKey();
    if (!key) {
      throw new Error('OpenAI is not configured. Add an OpenAI API key in AI Purchase settings.');
    }
    const request = { files, productNames, colorNames, sizeNames, modelChoice };
    const models = { zidaModel: this.zidaModel, deverModel: this.deverModel };
    // The long texts travel apart from the request, and the caller's map is emptied while they are
    // handed over.
    return readOnOwnThread({ request, settings: { key, ...models } }, longTexts);
  }
}

function environmentKey(): string {
  return trimmedText(process.env['OPENAI_API_KEY']);
}
