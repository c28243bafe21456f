/*
 * Fetches the list of supplied templates from the cloud service and downloads single template
 * files. The catalogue request carries the device credential and falls back to the device
 * configuration where the catalogue is not served. A download goes without the credential, over
 * HTTPS at each hop, and is measured while it is read. Failures leave as errors whose messages the
 * caller can show.
 */
import { isRecord, optionalText } from '#common/plain-values';
import { cloudUrl, lenientBody, postToCloud, refusalMessage, type CloudAnswer } from '#core/platform/cloud-request';
import { normalizeEntry, type CatalogEntry } from './catalog-entry.ts';
import { checkFileSize } from './portable-template.ts';

const CATALOG_TIMEOUT_MS = 10_000;
const DOWNLOAD_TIMEOUT_MS = 12_000;
/**
 * Only these statuses lead to the fallback. Another refusal, such as 401, is reported by
 * entriesOf.
 */
const NOT_SERVED = [404, 501];
const REDIRECTS = [301, 302, 303, 307, 308];
const MOST_REDIRECTS = 10;

export async function fetchCatalog(credential: string): Promise<CatalogEntry[]> {
  const catalog = await post('/v1/device/print-templates', credential);
  if (!NOT_SERVED.includes(catalog.status)) return entriesOf(catalog);

  const entries = entriesOf(await post('/v1/device/config', credential));
  // An empty catalogue is a valid answer, but an empty list from the configuration is an error.
  if (entries.length === 0) throw new Error('The device configuration does not include a print-template catalog yet.');
  return entries;
}

/** The parsed content of a template file. Its host may be anyone's, so the request carries no credential. */
export async function download(url: string): Promise<unknown> {
  const text = await readTemplateBody(await fetchOverHttps(url));
  try {
    return JSON.parse(text);
  } catch (cause) {
    throw new Error('Downloaded template is not valid JSON.', { cause });
  }
}

/** Follows redirects itself, so that no step of the way leaves HTTPS. */
async function fetchOverHttps(firstUrl: string): Promise<Response> {
  // One signal for the whole chain: the redirects and the reading of the body share the 12
  // seconds.
  const signal = AbortSignal.timeout(DOWNLOAD_TIMEOUT_MS);
  let url = firstUrl;
  for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects += 1) {
    if (!/^https:\/\//i.test(url)) throw new Error('Template download URL must use HTTPS.');
    const response = await fetch(url, { signal, redirect: 'manual' });
    const location = response.headers.get('location');
    if (!location || !REDIRECTS.includes(response.status)) return response;
    // The body of a redirect is not read, so it is cancelled to release its connection.
    await response.body?.cancel();
    // A relative location is resolved against the current address, and the next turn checks the
    // scheme again.
    url = new URL(location, url).href;
  }
  throw new Error('Template download was redirected too often.');
}

async function readTemplateBody(response: Response): Promise<string> {
  const chunks: Uint8Array[] = [];
  let size = 0;
  try {
    if (!response.ok) throw new Error(`Template download failed (${response.status}).`);
    // Refuses an oversized file before reading it. A missing header becomes 0, so the running
    // count below has to enforce the limit for such replies.
    checkFileSize(Number(response.headers.get('content-length')));
    const body: AsyncIterable<Uint8Array> | null = response.body;
    for await (const chunk of body ?? []) {
      size += chunk.length;
      checkFileSize(size);
      chunks.push(chunk);
    }
  } finally {
    // Covers failures before reading began. Once the loop has started the body counts as used, and
    // leaving the loop early cancels the stream.
    if (!response.bodyUsed) await response.body?.cancel();
  }
  return new TextDecoder().decode(Buffer.concat(chunks));
}

function post(path: string, credential: string): Promise<CloudAnswer> {
  const url = cloudUrl(path, optionalText(process.env.ORMIDA_TEMPLATE_CATALOG_API_URL) ?? undefined);
  return postToCloud({ url, credential, body: {}, timeoutMs: CATALOG_TIMEOUT_MS });
}

function entriesOf(answer: CloudAnswer): CatalogEntry[] {
  const body = lenientBody(answer);
  if (!answer.ok) throw new Error(refusalMessage(body) || `Template catalog request failed (${answer.status}).`);
  const data = member(body, 'data') ?? body;
  // The list may be the data itself or sit under either name, in data first and then beside it.
  // Without a data member the body takes its place, so a bare array works too.
  const lists = [data, body].flatMap((holder) => [member(holder, 'printTemplates'), member(holder, 'templates')]);
  const list: unknown[] = [data, ...lists].find((candidate) => Array.isArray(candidate)) ?? [];
  return list.flatMap((element) => normalizeEntry(element) ?? []);
}

function member(holder: unknown, name: string): unknown {
  return isRecord(holder) ? holder[name] : undefined;
}
