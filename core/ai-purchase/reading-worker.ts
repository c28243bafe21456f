// The thread of one reading. It ends with its report.
import { parentPort } from 'node:worker_threads';
import { addPart, type LongTexts, withLongTexts } from '#common/bridge/long-texts';
import { messageOf } from '#common/failure-text';
import { maskKey } from './api-key-file.ts';
import { readBill } from './bill-reader.ts';
import type { ReadingMessage, ReadingOrder, ReadingReport } from './reading-thread.ts';

const longTexts: LongTexts = new Map();

async function carryOut({ request, settings }: ReadingOrder): Promise<ReadingReport> {
  try {
    return { bill: await readBill(withLongTexts(request, longTexts), settings) };
  } catch (failure) {
    // It ends up in the runtime log, and the service may quote a bad key in its own sentence.
    return { failure: messageOf(failure, 'AI purchase extraction failed.').replaceAll(settings.key, maskKey) };
  }
}

parentPort?.on('message', (message: ReadingMessage) => {
  if ('part' in message) {
    addPart(longTexts, message.textId, message.part);
    return;
  }
  void carryOut(message).then((report) => {
    parentPort?.postMessage(report);
    parentPort?.close();
  });
});
