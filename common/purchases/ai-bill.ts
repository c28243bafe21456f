export type AiModelChoice = 'AUTO' | 'ZIDA' | 'DEVER';

/** The model that is tried first, unless the environment names another. */
export const DEFAULT_ZIDA_MODEL = 'gpt-5.6-zida';

export interface AiReaderStatus {
  /** Whether photos can be read, with a stored key or with one from the environment. */
  hasKey: boolean;
  /** Whether a key is stored on this computer. A key from the environment does not count. */
  configured: boolean;
  maskedKey: string;
  model: string;
}

export interface BillFile {
  name: string;
  /** Taken from the name's extension when absent. */
  mimeType?: string;
  dataBase64: string;
}

export interface AiExtractRequest {
  files: BillFile[];
  productNames: string[];
  colorNames: string[];
  sizeNames: string[];
  modelChoice: AiModelChoice;
}

export interface AiBillLine {
  /** The serial number printed on the bill. */
  sl: number;
  description: string;
  suggestedProductName: string;
  modelNames: string[];
  colorNames: string[];
  sizeNames: string[];
  quantity: number;
  purchasePrice: number;
  total: number;
  /** From 0 to 1. */
  confidence: number;
  page: number;
}

export interface AiBillExtraction {
  supplierName: string;
  invoiceNumber: string;
  purchaseDate: string;
  lines: AiBillLine[];
  usedModel: string;
}
