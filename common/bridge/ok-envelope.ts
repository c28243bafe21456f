/** The answer of a channel that reports its failure instead of raising it. */
export type OkEnvelope<Data> =
  { ok: true; data: Data } | { ok: false; error: { code: 'REQUEST_FAILED'; message: string } };
