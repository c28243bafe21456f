import { request as requestOverHttp } from 'node:http';
import { request as requestOverHttps } from 'node:https';
import { Readable } from 'node:stream';
import { text } from 'node:stream/consumers';
import { isRecord, parseJson, trimmedText } from '#common/plain-values';

const PUBLIC_ADDRESS = 'https://api.openai.com';
const LONGEST_SILENCE_MS = 120_000;
const PIECE_BYTES = 64 * 1024;
const UNREACHABLE =
  "OpenAI cannot be reached. Check the internet connection and this computer's date, and except Ormida ERP from a " +
  'virus scanner that looks into encrypted connections.';

interface Answer {
  status: number;
  body: unknown;
}

/** Posts one request to the AI service and answers the model's output text, which is empty when there is none. */
export async function requestOutputText(
  body: string,
  key: string,
  longestSilenceMs = LONGEST_SILENCE_MS,
): Promise<string> {
  const answer = await post(Buffer.from(body), key, longestSilenceMs);
  if (answer.status >= 300) {
    throw new Error(serviceMessage(answer.body) || `OpenAI request failed (${answer.status}).`);
  }
  return outputText(answer.body);
}

/** Gives up only a line on which nothing moves: a slow one may take as long as it needs. */
function post(content: Buffer, key: string, longestSilenceMs: number): Promise<Answer> {
  const url = responsesUrl();
  const send = url.startsWith('https:') ? requestOverHttps : requestOverHttp;
  const headers = {
    Authorization: `Bearer ${key}`,
    'Content-Type': 'application/json',
    'Content-Length': content.length,
  };
  return new Promise((resolve, reject) => {
    let problem = UNREACHABLE;
    const fail = () => reject(new Error(problem));
    const request = send(url, { method: 'POST', headers, timeout: longestSilenceMs }, (response) => {
      text(response).then((body) => resolve({ status: response.statusCode ?? 0, body: parseJson(body) }), fail);
    });
    request.on('error', fail).on('timeout', () => {
      problem = `OpenAI did not answer within ${longestSilenceMs / 1000} seconds.`;
      request.destroy();
    });
    Readable.from(piecesOf(content)).pipe(request);
  });
}

/** An encrypted connection shows no progress within a piece. */
function* piecesOf(content: Buffer): Generator<Buffer> {
  for (let start = 0; start < content.length; start += PIECE_BYTES) {
    yield content.subarray(start, start + PIECE_BYTES);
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
