// The refusals of the core that the program itself recognises, on whatever way they arrive.

/** Of a save that was begun on an earlier state of the record. */
export const OUTDATED_SAVES = {
  /** After the record's id in quotes. */
  record: '" was modified by another operation.',
  /** After the name of what was to be saved. */
  entry: 'was changed elsewhere. Refresh and try again.',
  purchase: 'Purchase version conflict.',
};

/** Of a record that is gone, which they name by an id that tells the user nothing. */
export const GONE_RECORDS = {
  /** After the id in quotes. */
  record: '" was not found.',
  /** Before the id. */
  product: 'Product not found: ',
};

export const PURCHASE_IS_GONE = 'Purchase was not found.';
export const STOCKTAKE_HAS_ENDED = 'Active Stocktake session was not found.';
export const PRINT_JOB_IS_GONE = 'Print job not found.';
export const PRINT_JOB_NOT_RESERVED = 'The Main / Host print job is no longer reserved for printing.';
