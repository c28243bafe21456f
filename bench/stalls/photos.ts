/*
 * Measures how long scans wait while bills of large photos are sent for extraction, with a stub in
 * place of the AI service.
 */
import { randomBytes } from 'node:crypto';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { AiExtractRequest } from '#common/purchases/ai-bill';
import { billReply, StubAiService } from '#tests/support/ai-service';
import type { Figure } from '../figure.ts';
import { timeOnce } from '../timing.ts';
import type { Scanner } from './scanner.ts';

const PHOTO_BYTES = 4 * 1024 * 1024;

function requestWith(photos: number): AiExtractRequest {
  // Random bytes hardly compress, so the full size has to be carried. In base64 a photo grows to
  // 5,592,408 characters, and twenty come to about 112 million.
  const dataBase64 = randomBytes(PHOTO_BYTES).toString('base64');
  const files = Array.from({ length: photos }, (_, index) => ({ name: `page ${index + 1}.jpg`, dataBase64 }));
  return { files, productNames: [], colorNames: [], sizeNames: [], modelChoice: 'ZIDA' };
}

/** Bills of a usual length, and of the longest that is allowed. */
export async function measurePhotos(
  scanner: Scanner,
  { aiPurchase }: DesktopBridge,
  reader: StubAiService,
): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const [name, photos] of Object.entries({ 'A bill of eight photos': 8, 'A bill of twenty photos': 20 })) {
    // Built before during() starts, so that making the photos is not part of the time.
    const request = requestWith(photos);
    reader.willReply(billReply({ lines: [{}] }));
    figures.push(...(await scanner.during(name, () => timeOnce(() => aiPurchase.extract(request)))));
  }
  return figures;
}
