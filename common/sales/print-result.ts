export interface PrintResult {
  success: boolean;
  message: string;
}

/** The answer of an operation that prints after it has committed. A failed print never undoes the operation. */
export type WithPrint<Result> = Result & { print: PrintResult };
