import { messageOf } from '#common/failure-text';
import { isRecord, parseJson, trimmedText } from '#common/plain-values';
import { ExchangeTime } from '#core/platform/exchange-time';
import { maskKey } from './api-key-file.ts';

const PUBLIC_ADDRESS = 'https://api.openai.com';
const TIMEOUT_SECONDS = 120;
/** All that the platform says when there is no connection, none any more, or none that it can trust. */
const LOST_CONNECTION = ['fetch failed', 'terminated'];
const UNREACHABLE =
  "OpenAI cannot be reached. Check the internet connection and this computer's date, and except Ormida ERP from a " +
  'virus scanner that looks into encrypted connections.';

/** Posts one request to the AI service and answers the model's output text, which is empty when there is none. */
export async function requestOutputText(body: string, key: string): Promise<string> {
  const time = new ExchangeTime(TIMEOUT_SECONDS * 1000);
  time.allowFor(body.length);
  try {
    const response = await fetch(responsesUrl(), {
      method: 'POST',
      headers: { Authorization: `Bearer ${key}`, 'Content-Type': 'application/json' },
      body,
      signal: time.signal,
    });
    const answer = parseJson(await response.text());
    if (!response.ok) {
      throw new Error(serviceMessage(answer) || `OpenAI request failed (${response.status}).`);
    }
    return outputText(answer);
  } catch (failure) {
    throw presentable(failure, key);
  } finally {
    time.stop();
  }
}

/** The address may be set with or without the "/v1" that other tools expect in the same variable. */
function responsesUrl(): string {
  const address = trimmedText(process.env['OPENAI_BASE_URL']) || PUBLIC_ADDRESS;
  return `${address.replace(/(\/v1)?\/*$/, '')}/v1/responses`;
}

function serviceMessage(answer: unknown): string {
  return isRecord(answer) && isRecord(answer['error']) ? trimmedText(answer['error']['message']) : '';
}

function outputText(answer: unknown): string {
  if (!isRecord(answer)) {
    return '';
  }
  const part = records(answer['output'])
    .flatMap((item) => records(item['content']))
    .find((content) => content['type'] === 'output_text');
  return trimmedText(answer['output_text']) || trimmedText(part?.['text']);
}

function records(value: unknown): Record<string, unknown>[] {
  return Array.isArray(value) ? value.filter(isRecord) : [];
}

/** Failures end up in the runtime log, and both the service and the HTTP client may quote a bad key in theirs. */
function presentable(failure: unknown, key: string): Error {
  const message = messageOf(failure, 'AI purchase extraction failed.');
  if (!(failure instanceof Error) || message !== failure.message || message.includes(key)) {
    return new Error(message.replaceAll(key, () => maskKey(key)));
  }
  if (LOST_CONNECTION.includes(message)) {
    return new Error(UNREACHABLE);
  }
  return failure.name === 'TimeoutError'
    ? new Error(`OpenAI did not answer within ${TIMEOUT_SECONDS} seconds.`)
    : failure;
}
