import { once } from 'node:events';
import { extname } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import type { LongTexts } from '#common/bridge/long-texts';
import type { AiBillExtraction, AiExtractRequest } from '#common/purchases/ai-bill';
import type { ReaderSettings } from './bill-reader.ts';

/** It lies beside this code: as a source file beside the sources, as a bundle beside the bundle. */
const READING_WORKER = new URL(`./reading-worker${extname(import.meta.filename)}`, import.meta.url);

export interface ReadingOrder {
  request: AiExtractRequest;
  settings: ReaderSettings;
}

/** The order comes last, after every part of the texts that belong into its request. */
export type ReadingMessage = { textId: string; part: string } | ReadingOrder;

export type ReadingReport = { bill: AiBillExtraction } | { failure: string };

/** One request that holds many photos takes seconds to put together, and every till would wait for them. */
export async function readOnOwnThread(order: ReadingOrder, longTexts: LongTexts): Promise<AiBillExtraction> {
  const worker = new Worker(READING_WORKER);
  const [[report]]: [ReadingReport[], void] = await Promise.all([
    once(worker, 'message'),
    handOver(order, longTexts, worker),
  ]);
  if (!report || 'failure' in report) {
    throw new Error(report?.failure);
  }
  return report.bill;
}

async function handOver(order: ReadingOrder, longTexts: LongTexts, worker: Worker): Promise<void> {
  const post = (message: ReadingMessage) => worker.postMessage(message);
  for (const [textId, parts] of longTexts) {
    longTexts.delete(textId);
    for (const part of parts) {
      post({ textId, part });
      await nextTurn();
    }
  }
  post(order);
}
