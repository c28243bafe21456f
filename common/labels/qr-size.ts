/*
 * Works out how many printer dots a QR code takes up in a field and whether it overflows. The
 * text's byte length picks the smallest version that holds it, the version gives the modules
 * across, and the field's shorter side limits the dots per module. An overflow beyond the
 * tolerance only yields a warning text; the size is returned either way.
 */
import type { FieldChoice } from './layout.ts';
import { roundWithin } from './printer-dots.ts';

type QrErrorCorrection = FieldChoice<'qrErrorCorrection'>;

/** Bytes that QR versions 1 to 40 hold at each error-correction level (ISO/IEC 18004). */
const BYTE_CAPACITIES: Record<QrErrorCorrection, number[]> = {
  L: [
    17, 32, 53, 78, 106, 134, 154, 192, 230, 271, 321, 367, 425, 458, 520, 586, 644, 718, 792, 858, 929, 1003, 1091,
    1171, 1273, 1367, 1465, 1528, 1628, 1732, 1840, 1952, 2068, 2188, 2303, 2431, 2563, 2699, 2809, 2953,
  ],
  M: [
    14, 26, 42, 62, 84, 106, 122, 152, 180, 213, 251, 287, 331, 362, 412, 450, 504, 560, 624, 666, 711, 779, 857, 911,
    997, 1059, 1125, 1190, 1264, 1370, 1452, 1538, 1628, 1722, 1809, 1911, 1989, 2099, 2213, 2331,
  ],
  Q: [
    11, 20, 32, 46, 60, 74, 86, 108, 130, 151, 177, 203, 241, 258, 292, 322, 364, 394, 442, 482, 509, 565, 611, 661,
    715, 751, 805, 868, 908, 982, 1030, 1112, 1168, 1228, 1283, 1351, 1423, 1499, 1579, 1663,
  ],
  H: [
    7, 14, 24, 34, 44, 58, 64, 84, 98, 119, 137, 155, 177, 194, 220, 250, 280, 310, 338, 382, 403, 439, 461, 511, 535,
    593, 625, 658, 698, 742, 790, 842, 898, 958, 983, 1051, 1093, 1139, 1219, 1273,
  ],
};

const LARGEST_VERSION = 40;
export const QUIET_ZONE_MODULES = 4;
const DEFAULT_TOLERANCE_DOTS = 8;

export interface QrSizeRequest {
  value: string;
  errorCorrection: QrErrorCorrection;
  preferredModuleSize: number;
  widthDots: number;
  heightDots: number;
  autoFit: boolean;
  toleranceDots?: number;
}

export interface QrSize {
  /** Modules across, the quiet zone included. */
  modules: number;
  moduleSize: number;
  renderedSize: number;
  overflowDots: number;
  fitsWithTolerance: boolean;
  advisoryWarning: string | null;
}

export function calculateQrSize(request: QrSizeRequest): QrSize {
  // Version 1 is 21 modules across and each further version adds 4; the quiet zone counts on both
  // sides. Twenty bytes at level M need version 2, so 25 + 8 = 33 modules.
  const modules = 21 + (smallestVersion(request.value, request.errorCorrection) - 1) * 4 + 2 * QUIET_ZONE_MODULES;
  const available = Math.max(0, Math.min(request.widthDots, request.heightDots));
  const preferred = roundWithin(request.preferredModuleSize, 1, 10);
  // Auto-fit only shrinks. With 33 modules in 200 dots, a preferred 8 becomes 6, which renders 198
  // dots. One dot is the least, so a very small field still overflows.
  const moduleSize = request.autoFit ? Math.max(1, Math.min(preferred, Math.floor(available / modules))) : preferred;

  const renderedSize = modules * moduleSize;
  const overflowDots = Math.max(0, renderedSize - available);
  // An explicit 0 demands an exact fit, since only an absent tolerance takes the default; a
  // negative one counts as 0.
  const fitsWithTolerance = overflowDots <= Math.max(0, request.toleranceDots ?? DEFAULT_TOLERANCE_DOTS);
  const advisoryWarning = fitsWithTolerance
    ? null
    : `QR needs ${renderedSize} dots but the available square is ${available} dots ` +
      `(${overflowDots}-dot overflow). This warning is advisory.`;
  return { modules, moduleSize, renderedSize, overflowDots, fitsWithTolerance, advisoryWarning };
}

function smallestVersion(value: string, level: QrErrorCorrection): number {
  // Percent-encoding writes one escape for each UTF-8 byte outside plain ASCII.
  const bytes = encodeURIComponent(value).replace(/%../g, '.').length;
  const index = BYTE_CAPACITIES[level].findIndex((capacity) => capacity >= bytes);
  // The list starts at version 1, hence the added 1. A text too long for every version is sized as
  // the largest one, without an error.
  return index === -1 ? LARGEST_VERSION : index + 1;
}
