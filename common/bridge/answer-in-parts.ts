// A long answer is one JSON text, laid out so that it can be written and read a little at a time. Its one long list
// comes last, with a line for each run of entries:
//
//   {"success":true,"data":[
//   {"id":1},{"id":2}
//   ,{"id":3}
//   ]}
//
// Whoever carries it may cut the bytes anywhere, and a text without line breaks is simply read whole.
import { isRecord } from '../plain-values.ts';

// Both sides have these, but this folder is compiled without the names of either.
declare const TextEncoder: new () => { encode(text: string): Uint8Array<ArrayBuffer> };
declare const TextDecoder: new () => { decode(bytes: Uint8Array, options: { stream: true }): string };

const ENTRIES_IN_FIRST_PART = 20;
const BYTES_IN_A_PART = 48 * 1024;

/** What arrives of a value. A list may be handed over as an iterator, so that it is never held whole. */
export type Delivered<Value> = Value extends IteratorObject<infer Entry> ? Entry[] : Value;

/** An answer that is already JSON, and is passed on unparsed. Its parts can be gone through once. */
export class AnswerInParts<Value = unknown> {
  readonly parts: AsyncIterable<Uint8Array>;

  constructor(parts: AsyncIterable<Uint8Array>) {
    this.parts = parts;
  }

  /** The answer as one more member of a record. */
  within<Members extends object, Name extends string>(members: Members, name: Name) {
    return new AnswerInParts<Members & Record<Name, Value>>(enclosed(openingOf(members, name), this.parts, '}'));
  }

  async read(): Promise<Value> {
    const reader = new PartsReader();
    for await (const part of this.parts) {
      reader.add(part);
    }
    return reader.finish() as Value;
  }
}

async function* enclosed(before: string, parts: AsyncIterable<Uint8Array>, after: string) {
  yield bytesOf(before);
  yield* parts;
  yield bytesOf(after);
}

function bytesOf(text: string): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(text);
}

/** A record's text up to the value of its last member. */
function openingOf(members: object, lastName: string): string {
  return JSON.stringify({ ...members, [lastName]: null }).slice(0, -'null}'.length);
}

export function* writeParts(value: unknown): Generator<Uint8Array<ArrayBuffer>> {
  if (typeof value === 'object' && value && Symbol.iterator in value) {
    return yield* writeList('', value as Iterable<unknown>, '');
  }
  const members = isRecord(value) ? value : {};
  const [longest] = Object.entries(members)
    .filter((member): member is [string, unknown[]] => Array.isArray(member[1]) && mayComeLast(member[0]))
    .sort(([, first], [, second]) => second.length - first.length);
  if (!longest) {
    return yield bytesOf(JSON.stringify(value ?? null));
  }
  const [name, list] = longest;
  const others = Object.fromEntries(Object.entries(members).filter(([other]) => other !== name));
  yield* writeList(openingOf(others, name), list, '}');
}

/** In every record, names that are whole numbers come first. */
function mayComeLast(name: string): boolean {
  return !/^\d+$/.test(name);
}

/** Entries are written several times faster by the run than one by one. Each run's length sets that of the next. */
function* writeList(before: string, list: Iterable<unknown>, after: string): Generator<Uint8Array<ArrayBuffer>> {
  let lead = `${before}[\n`;
  let run: unknown[] = [];
  let runLength = ENTRIES_IN_FIRST_PART;
  const lineOfRun = () => `${lead}${JSON.stringify(run).slice(1, -1)}\n`;
  for (const entry of list) {
    if (run.length >= runLength) {
      const part = bytesOf(lineOfRun());
      runLength = Math.ceil((run.length * BYTES_IN_A_PART) / part.length);
      lead = ',';
      run = [];
      yield part;
    }
    run.push(entry);
  }
  yield bytesOf(`${lineOfRun()}]${after}`);
}

/** Parses each line as it arrives, so that reading keeps pace with writing and never holds a page up for long. */
export class PartsReader {
  private readonly decoder = new TextDecoder();
  private readonly entries: unknown[] = [];
  private opening: string | undefined;
  private line = '';

  add(part: Uint8Array): void {
    this.addText(this.decoder.decode(part, { stream: true }));
  }

  addText(text: string): void {
    const [rest = '', ...laterLines] = text.split('\n');
    this.line += rest;
    for (const next of laterLines) {
      this.takeLine();
      this.line = next;
    }
  }

  finish(): unknown {
    return this.opening === undefined ? JSON.parse(this.line) : this.withEntries(JSON.parse(this.opening + this.line));
  }

  private takeLine(): void {
    if (this.opening === undefined) {
      this.opening = this.line;
      return;
    }
    const entries: unknown[] = JSON.parse(`[${this.line.startsWith(',') ? this.line.slice(1) : this.line}]`);
    entries.forEach((entry) => this.entries.push(entry));
  }

  private withEntries(frame: unknown): unknown {
    if (!isRecord(frame)) {
      return this.entries;
    }
    const lastName = Object.keys(frame).at(-1) ?? '';
    return { ...frame, [lastName]: this.withEntries(frame[lastName]) };
  }
}
