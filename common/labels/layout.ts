import type { LabelProfileCode } from './label-profiles.ts';

/** The values each multiple-choice member of a label field can take. */
export const FIELD_CHOICES = {
  fontName: ['0', 'A', 'B', 'D', 'E', 'F', 'G'],
  alignment: ['LEFT', 'CENTER', 'RIGHT'],
  verticalAlignment: ['TOP', 'MIDDLE', 'BOTTOM'],
  rotation: ['N', 'R', 'I', 'B'],
  textTransform: ['NONE', 'UPPERCASE', 'LOWERCASE'],
  truncateMode: ['END', 'NONE'],
  // "EAN8" only occurs in imported layouts. It is drawn as Code 128.
  symbology: ['CODE128', 'EAN13', 'QR', 'EAN8'],
  humanReadablePosition: ['BOTTOM', 'TOP'],
  qrErrorCorrection: ['L', 'M', 'Q', 'H'],
} as const;

export type FieldChoice<Member extends keyof typeof FIELD_CHOICES> = (typeof FIELD_CHOICES)[Member][number];

/** One object on a label. Positions and sizes are dots at the template's resolution, from the label's top-left corner. */
export interface LabelField {
  id?: string;
  /** What the field prints: "barcode", "barcodeText", "customText", or a member of the label data. */
  key: string;
  visible?: boolean;
  x?: number;
  y?: number;
  width?: number;
  height?: number;
  alignment?: FieldChoice<'alignment'>;
  verticalAlignment?: FieldChoice<'verticalAlignment'>;

  fontName?: FieldChoice<'fontName'>;
  fontWidth?: number;
  fontHeight?: number;
  rotation?: FieldChoice<'rotation'>;
  lineLimit?: number;
  lineSpacing?: number;
  textTransform?: FieldChoice<'textTransform'>;
  /** 0 means no limit. */
  maxCharacters?: number;
  truncateMode?: FieldChoice<'truncateMode'>;
  boldSimulation?: boolean;
  reversePrint?: boolean;
  prefix?: string;
  suffix?: string;
  value?: string;

  symbology?: FieldChoice<'symbology'>;
  moduleWidth?: number;
  ratio?: number;
  barcodeHeight?: number;
  barcodeAutoFit?: boolean;
  showHumanReadable?: boolean;
  humanReadablePosition?: FieldChoice<'humanReadablePosition'>;
  qrErrorCorrection?: FieldChoice<'qrErrorCorrection'>;

  useMRP?: boolean;
  decimalPlaces?: number;
  showDecimals?: boolean;
  currencyGap?: number;

  // Kept for the label designer. A printed price is always the rupee glyph followed by the amount.
  useSellingPrice?: boolean;
  currencySymbol?: 'RUPEE' | 'RS' | 'CUSTOM' | 'NONE';
  customCurrencySymbol?: string;
  currencyPosition?: 'BEFORE' | 'AFTER';
  currencyGlyphWidth?: number;
  currencyGlyphHeight?: number;
  currencyOffsetX?: number;
  currencyOffsetY?: number;
}

export interface LabelLayout {
  profileCode: LabelProfileCode;
  fields: LabelField[];
}

/** The fields that appear on a label: the visible ones, and of several selling prices only the first. */
export function printedFields(layout: Pick<LabelLayout, 'fields'>): LabelField[] {
  const visible = layout.fields.filter((field) => field.visible === true);
  const price = visible.find((field) => field.key === 'sellingPrice');
  return visible.filter((field) => field.key !== 'sellingPrice' || field === price);
}

/** What a text field shows of its value: between its prefix and suffix, in its letter case. */
export function fieldText(field: LabelField, value: string): string {
  const text = `${field.prefix ?? ''}${value}${field.suffix ?? ''}`;
  if (field.textTransform === 'UPPERCASE') {
    return text.toUpperCase();
  }
  return field.textTransform === 'LOWERCASE' ? text.toLowerCase() : text;
}
