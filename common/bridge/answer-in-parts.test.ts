import fc from 'fast-check';
import { expect, it } from 'vitest';
import { AnswerInParts, PartsReader, writeParts } from './answer-in-parts.ts';
import { overTheWire } from './transport.ts';

const LONG_LIST = Array.from({ length: 9000 }, (_, id) => ({ id, name: `₹ "कुर्ता"\n,[${id}]` }));

async function* arriving(value: unknown) {
  yield* writeParts(value);
}

async function bytesOf(answer: AnswerInParts): Promise<Buffer> {
  const parts: Uint8Array[] = [];
  for await (const part of answer.parts) {
    parts.push(part);
  }
  return Buffer.concat(parts);
}

it('is plain JSON, and reads back the same wherever its bytes are cut', async () => {
  const values = fc.oneof(fc.jsonValue(), fc.constantFrom(LONG_LIST, { rows: LONG_LIST, tags: [1], total: 2 }));
  const property = fc.asyncProperty(
    values,
    fc.integer({ min: 7, max: 5000 }),
    fc.boolean(),
    async (value, cut, wrap) => {
      const answer = new AnswerInParts(arriving(value));
      const bytes = await bytesOf(wrap ? answer.within({ errors: [] }, 'data') : answer);
      const reader = new PartsReader();
      for (let start = 0; start < bytes.length; start += cut) {
        reader.add(bytes.subarray(start, start + cut));
      }
      const expected = overTheWire(wrap ? { errors: [], data: value } : value);
      expect(JSON.parse(String(bytes))).toEqual(expected);
      expect(reader.finish()).toEqual(expected);
    },
  );
  await fc.assert(property, { numRuns: 40, examples: [[{ 0: [], total: 0 }, 7, false]] });
});

it('writes a list that is handed over as an iterator without reading it all first', () => {
  const entries = LONG_LIST.values();
  writeParts(entries).next();
  expect(entries.next().done).toBe(false);
});
