import { LABEL_STOCKS } from '#common/labels/label-profiles';
import { roundWithin } from '#common/labels/printer-dots';
import type { LabelGeometry } from './label-geometry.ts';
import type { PrintSettings } from './print-settings.ts';

const PRINT_ONCE = '^PQ1,0,1,N';

/** Frames the objects of one row of labels as a ZPL format. Home, shift and top are zero: positions are absolute. */
export function wrap(body: string, settings: PrintSettings, geometry: LabelGeometry): string {
  const width = `^PW${geometry.mediaWidthDots}`;
  const speed = `^PR${roundWithin(settings.speed, 1, 14)}`;
  const darkness = `~SD${roundWithin(settings.darkness, 0, 30)}`;

  if (!LABEL_STOCKS[settings.profileCode].isTracked) {
    return ['^XA', '^CI28', width, '^LH0,0', darkness, speed, '^LS0', '^LT0', body, PRINT_ONCE, '^XZ'].join('\r\n');
  }
  const tracking = settings.mediaTracking === 'CONTINUOUS' ? '^MNN' : '^MNY';
  const length = `^LL${geometry.rowFeedDots}`;
  return `^XA^CI28${tracking}${width}${length}^LH0,0^LS0^LT0${speed}${darkness}${body}${PRINT_ONCE}^XZ`;
}
