import { request as requestOverHttp } from 'node:http';
import { request as requestOverHttps } from 'node:https';
import { Readable } from 'node:stream';
import { text } from 'node:stream/consumers';
import { isRecord, parseJson, trimmedText } from '#common/plain-values';

const PUBLIC_ADDRESS = 'https://api.openai.com';
const CONNECTING_MS = 10_000;
const UNREACHABLE =
  "OpenAI cannot be reached. Check the internet connection and this computer's date, and except Ormida ERP from a " +
  'virus scanner that looks into encrypted connections.';

/** Posts one request to the AI service and answers the model's output text, which is empty when there is none. */
export async function requestOutputText(body: string, key: string, longestSilenceMs = 120_000): Promise<string> {
  const [status, content] = await post(body, key, longestSilenceMs);
  const answer = parseJson(content);
  if (status >= 300) {
    throw new Error(serviceMessage(answer) || `OpenAI request failed (${status}).`);
  }
  return outputText(answer);
}

/** Gives up only a line on which nothing moves: a slow one may take as long as it needs. */
function post(body: string, key: string, longestSilenceMs: number): Promise<[status: number, content: string]> {
  const url = responsesUrl();
  const send = url.startsWith('https:') ? requestOverHttps : requestOverHttp;
  const headers = {
    Authorization: `Bearer ${key}`,
    'Content-Type': 'application/json',
    'Content-Length': Buffer.byteLength(body),
  };
  return new Promise((resolve, reject) => {
    let problem = UNREACHABLE;
    const fail = () => reject(new Error(problem));
    const request = send(url, { method: 'POST', headers, agent: false, timeout: CONNECTING_MS }, (response) => {
      text(response).then((content) => resolve([response.statusCode ?? 0, content]), fail);
    });
    const noteSilence = () => {
      problem = `OpenAI did not answer within ${longestSilenceMs / 1000} seconds.`;
    };
    request.on('socket', (socket) => socket.once('connect', () => request.setTimeout(longestSilenceMs, noteSilence)));
    request.on('error', fail).on('timeout', () => request.destroy());
    // In pieces, because an encrypted connection shows no progress within one.
    Readable.from(body.match(/.{1,65536}/gsu) ?? []).pipe(request);
  });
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
