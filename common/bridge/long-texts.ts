// Whoever reads a request keeps every other one waiting meanwhile. The long texts in it, such as photos, therefore
// travel ahead of it in parts, each once the last has been taken in, and leave their ids in their places.
import type { PageTransport, Reply } from './transport.ts';

/** The page's own. This folder is compiled without the DOM's names. */
declare const crypto: { randomUUID(): string };

/** Takes a text's id and its next part. */
export const TEXT_PART_CHANNEL = 'bridge:text-part';
/** Takes the ids of the texts, and the channel and arguments of the request they belong to. */
export const LONG_REQUEST_CHANNEL = 'bridge:long-request';

const PART_LENGTH = 64 * 1024;

/** The parts of each text, by its id. */
export type LongTexts = Map<string, string[]>;

function isLongText(value: unknown): value is string {
  return typeof value === 'string' && value.length > PART_LENGTH;
}

function holdsLongText(value: unknown): boolean {
  return isLongText(value) || (typeof value === 'object' && value !== null && Object.values(value).some(holdsLongText));
}

/** A request that holds no long text is sent as it is, and at once. */
export function sendRequest(transport: PageTransport, channel: string, args: unknown[]): Promise<Reply> {
  return holdsLongText(args) ? sendLongRequest(transport, channel, args) : transport.request(channel, args);
}

async function sendLongRequest(transport: PageTransport, channel: string, args: unknown[]): Promise<Reply> {
  const texts = new Map<string, string>();
  const setAside = (_name: string, value: unknown) => {
    if (!isLongText(value)) {
      return value;
    }
    const id = crypto.randomUUID();
    texts.set(id, value);
    return id;
  };
  const shortArgs = args.map((argument) =>
    argument === undefined ? argument : JSON.parse(JSON.stringify(argument, setAside)),
  );
  for (const [id, text] of texts) {
    for (let start = 0; start < text.length; start += PART_LENGTH) {
      const reply = await transport.request(TEXT_PART_CHANNEL, [id, text.slice(start, start + PART_LENGTH)]);
      if (!reply.ok) {
        return reply;
      }
    }
  }
  return transport.request(LONG_REQUEST_CHANNEL, [[...texts.keys()], channel, ...shortArgs]);
}

export function addPart(texts: LongTexts, id: string, part: string): void {
  const parts = texts.get(id) ?? [];
  parts.push(part);
  texts.set(id, parts);
}

/** The value with the texts back in the places of their ids. */
export function withLongTexts<Value>(value: Value, texts: LongTexts): Value {
  return value === undefined
    ? value
    : JSON.parse(JSON.stringify(value), (_name, member) => texts.get(member)?.join('') ?? member);
}
