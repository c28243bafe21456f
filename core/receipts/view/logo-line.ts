/*
 * Loads the shop's logo, works out the box it fills on paper and adds it to the sheet as a line
 * without text. A failure in any of these steps ends up as a warning on the sheet and an entry in
 * the log, and the caller goes on with the receipt.
 */
import { messageOf } from '#common/failure-text';
import { elementStyleOf } from '#common/receipts/bill-design';
import { DEFAULT_LOGO_STYLE as DEFAULTS } from '#common/receipts/design-defaults';
import { boundedNumber, boundedWhole } from '#common/receipts/element-style';
import { log } from '#core/logging/log';
import { MAX_RASTER_ROWS } from '../raster/bitmap.ts';
import type { LogoPictures } from '../raster/logo-pictures.ts';
import type { ReceiptSheet } from './receipt-sheet.ts';

/** A logo that cannot be loaded costs the receipt only its logo. */
export function addLogo(sheet: ReceiptSheet, source: string, pictures: LogoPictures): void {
  try {
    const { size, imageSrc } = pictures.load(source);
    const { imageFit = DEFAULTS.imageFit } = elementStyleOf(sheet.design, 'shopLogo');
    // The design's scale is already part of the box, so the line carries a scale of 1 and does not
    // apply it twice.
    const picture = { imageSrc, ...logoBox(sheet, size), imageScale: 1, imageFit };
    sheet.addText('shopLogo', '', picture);
  } catch (failure) {
    const error = messageOf(failure);
    // The sentence ends with its own full stop, so one at the end of the message is removed first.
    sheet.warnings.push(`Logo could not be loaded${error && `: ${error.replace(/\.$/, '')}`}.`);
    log.warn('[Receipt] Logo could not be loaded.', { source: abridged(source), error });
  }
}

function logoBox(sheet: ReceiptSheet, picture: { width: number; height: number }) {
  const style = elementStyleOf(sheet.design, 'shopLogo');
  const scale = boundedNumber(style.imageScale, DEFAULTS.imageScale, 0.25, 3);
  // The scale is applied after the bounds, and the paper limits the result.
  const width = Math.min(sheet.printableWidth, boundedWhole(style.imageWidth, DEFAULTS.imageWidth, 24, 560) * scale);
  // Only here may the height differ from the picture's proportions.
  if (style.lockAspectRatio === false && style.imageFit !== 'CONTAIN') {
    return { imageWidth: width, imageHeight: boundedWhole(style.imageHeight, DEFAULTS.imageHeight, 16, 320) * scale };
  }
  // Narrows a tall picture until its height keeps to the row limit. A picture of 200 by 400, drawn
  // 100 wide, takes 200 rows.
  const imageWidth = Math.min(width, (MAX_RASTER_ROWS * picture.width) / picture.height);
  // A very flat picture would round to no height at all: 1000 by 2 at a width of 100 gives 0.2, so
  // 1 is used.
  return { imageWidth, imageHeight: Math.max(1, Math.round((picture.height * imageWidth) / picture.width)) };
}

function abridged(source: string): string {
  // A data URL holds the picture itself and would flood the log.
  return source.startsWith('data:') ? `${source.slice(0, 32)}… (${source.length} characters)` : source;
}
