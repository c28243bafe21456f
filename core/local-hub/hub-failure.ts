/** A refusal that names its own status and code. */
export class LocalHubHttpError extends Error {
  readonly status: number;
  readonly code: string;

  constructor(status: number, code: string, message: string) {
    super(message);
    this.status = status;
    this.code = code;
  }
}

export function invalidInput(message = 'Invalid business request.'): LocalHubHttpError {
  return new LocalHubHttpError(400, 'INVALID_INPUT', message);
}

interface HubFailure {
  status: number;
  code: string;
  message: string;
}

/** Failures whose whole message is one of these codes. */
const PROTOCOL_FAILURES: HubFailure[] = [
  {
    status: 401,
    code: 'UNAUTHENTICATED',
    message: 'Main / Host authentication is missing. Re-enter the connection key in Cloud & Sync.',
  },
  {
    status: 401,
    code: 'INVALID_SIGNATURE',
    message: 'The Main / Host connection key does not match. Copy the current key from the Host and Save & Apply.',
  },
  {
    status: 401,
    code: 'AUTH_EXPIRED',
    message:
      "The computers' clocks differ. Set the correct date, time and time zone on both computers, then test the Main / Host connection.",
  },
  {
    status: 401,
    code: 'REPLAY_DETECTED',
    message: 'Main / Host rejected a repeated authentication request. Test the connection again.',
  },
  {
    status: 403,
    code: 'SHOP_MISMATCH',
    message: 'This Main / Host belongs to a different shop. Connect to the Host of this shop.',
  },
  {
    status: 413,
    code: 'PAYLOAD_TOO_LARGE',
    message: 'The request is too large for Main / Host. Reduce its size and try again.',
  },
];

/** The first rule whose words occur in the message wins. Without a text of its own it hands the message on. */
const MESSAGE_RULES: { words: RegExp; status: number; code: string; text?: string }[] = [
  { words: /already exists|version conflict|changed elsewhere|UNIQUE constraint/i, status: 409, code: 'CONFLICT' },
  {
    words: /database is locked|database is busy|SQLITE_BUSY|SQLITE_LOCKED/i,
    status: 503,
    code: 'DATABASE_BUSY',
    text: 'The Main / Host database is busy. Wait for the current operation to finish before trying again.',
  },
  {
    words: /FOREIGN KEY constraint/i,
    status: 422,
    code: 'MISSING_REFERENCE',
    text: 'A selected master, supplier or product was not found on Main / Host. Reload and select the record again.',
  },
  { words: /not found|no longer available/i, status: 422, code: 'MISSING_REFERENCE' },
  {
    words: /required|invalid|cannot|must |at least|only |inactive|negative|duplicate|exceed|select /i,
    status: 422,
    code: 'VALIDATION',
  },
];

/** How the Main / Host answers a request that failed. */
export function localHubFailure(failure: unknown): HubFailure {
  if (failure instanceof LocalHubHttpError) {
    return { status: failure.status, code: failure.code, message: failure.message };
  }
  if (failure instanceof SyntaxError) {
    return { status: 400, code: 'INVALID_JSON', message: 'Main / Host received an invalid request.' };
  }
  const message = (failure instanceof Error && failure.message) || 'Main / Host could not complete the request.';
  const protocolFailure = PROTOCOL_FAILURES.find(({ code }) => code === message);
  if (protocolFailure) {
    return protocolFailure;
  }
  const rule = MESSAGE_RULES.find(({ words }) => words.test(message));
  return { status: rule?.status ?? 500, code: rule?.code ?? 'HUB_ERROR', message: rule?.text ?? message };
}
