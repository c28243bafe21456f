/**
 * Masks credentials in free text and in structured details, and bounds the length of both. Details
 * are masked by key name while they are serialized, their strings by pattern as well, and the
 * finished text passes through cleanText once more.
 */
export const LONGEST_DETAILS = 12_000;

const REDACTED = '[REDACTED]';
const BEARER_VALUE = /(bearer\s+)[a-z0-9._~+/-]+/gi;
const NAMED_SECRET_VALUE = /((?:api[-_]?key|token|secret|password|pin|authorization)\s*[:=]\s*)[^\s,;}]+/gi;
const SENSITIVE_KEY = /password|passcode|pin|secret|token|authorization|credential|cookie|api[-_]?key/i;

function maskSecrets(text: string): string {
  // Bearer values go first. In "Authorization: Bearer abc" the second pattern masks only the word
  // Bearer, so in the reverse order abc would remain.
  return text.replace(BEARER_VALUE, `$1${REDACTED}`).replace(NAMED_SECRET_VALUE, `$1${REDACTED}`);
}

export function cleanText(value: unknown, limit: number): string {
  const masked = maskSecrets(String(value ?? ''));
  const text = masked.replaceAll('\0', '').trim();
  return text.length > limit ? `${text.slice(0, limit)}…` : text;
}

export function serializeDetails(details: unknown): string {
  const seen = new WeakSet<object>();
  const visit = (key: string, value: unknown): unknown => {
    if (SENSITIVE_KEY.test(key)) {
      return REDACTED;
    }
    if (typeof value === 'string') {
      return maskSecrets(value);
    }
    if (typeof value !== 'object' || value === null) {
      return value;
    }
    if (seen.has(value)) {
      return '[Circular]';
    }
    seen.add(value);
    // An Error's own message and stack are not enumerable, and JSON would show it as {}. The
    // copy's strings are visited in turn and masked.
    return value instanceof Error ? { name: value.name, message: value.message, stack: value.stack } : value;
  };
  try {
    return cleanText(JSON.stringify(details, visit) ?? details, LONGEST_DETAILS);
  } catch {
    return cleanText(details, LONGEST_DETAILS);
  }
}
