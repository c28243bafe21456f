/*
 * Runs bill readings through the real service class, its worker thread and its HTTP client, with a
 * stub standing in for the AI service. A test queues replies with willReply, calls extract, and
 * then looks at the bill or error and at the requests that the stub recorded. Replies are used up
 * in the order they were queued, so that order has to follow the order in which the models are
 * asked. Address and environment key are stubbed anew before each test and removed after it.
 */
import fs from 'node:fs';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { AiModelChoice } from '#common/purchases/ai-bill';
import { userDataPath } from '#core/platform/platform';
import { billReply, failureReply, outputReply, StubAiService } from '#tests/support/ai-service';
import { useShop } from '#tests/support/shop';
import { AiPurchaseService } from './ai-purchase-service.ts';

// The models are read once, so they are named before the shop starts.
beforeEach(() => {
  vi.stubEnv('OPENAI_PURCHASE_ZIDA_MODEL', 'fast');
  vi.stubEnv('OPENAI_PURCHASE_DEVER_MODEL', 'deep');
});
const shop = useShop();

/**
 * With 24 characters it is long enough to be shown in part: the first seven and the last four give
 * "sk-test…cdef".
 */
const KEY = 'sk-test-0123456789abcdef';
/**
 * No mimeType is given, so the media type has to come from the file name.
 */
const PAGE = { name: 'bill.jpg', dataBase64: 'AAAA' };

/**
 * Looked up at each use, so that no test holds on to an instance from before a restart.
 */
const reader = () => AiPurchaseService.getInstance();
const extract = (choice: AiModelChoice) => reader().extract([PAGE], [], [], [], choice);
const keyFile = () => userDataPath('openai-purchase-api-key.bin');

let service: StubAiService;

beforeEach(async () => {
  service = new StubAiService();
  // A worker thread gets a copy of the environment when it starts, and each reading starts its
  // own, so the address must be set before extract is called.
  vi.stubEnv('OPENAI_BASE_URL', await service.start());
  vi.stubEnv('OPENAI_API_KEY', 'environment-key');
});

afterEach(async () => {
  vi.unstubAllEnvs();
  await service.stop();
});

describe('the key', () => {
  test('is kept encrypted across restarts and wins over the environment', async () => {
    reader().saveApiKey(` ${KEY} `);
    const stored = fs.readFileSync(keyFile(), 'utf8');
    // The file holds base64, so both the raw and the decoded text are searched; a key that was
    // merely encoded would be found in the second.
    expect(stored + Buffer.from(stored, 'base64').toString()).not.toContain(KEY);
    // A blank key is refused before anything is written, so the key saved above must still be
    // there after the restart.
    expect(() => reader().saveApiKey(' ')).toThrow('OpenAI API key is required.');

    await shop.restart();
    expect(reader().status()).toMatchObject({
      configured: true,
      maskedKey: 'sk-test…cdef',
      model: 'Auto (fast → deep)',
    });
    // One reply for each of the two readings below: ZIDA asks a single model and accepts a bill
    // without lines.
    service.willReply(billReply({ lines: [] }), billReply({ lines: [] }));
    await extract('ZIDA');
    // "configured" speaks of the saved key alone, while "hasKey" also counts the one in the
    // environment, which the next reading then uses.
    expect(reader().clearApiKey()).toMatchObject({ configured: false, hasKey: true });
    await extract('ZIDA');
    expect(service.requests.map(({ authorization }) => authorization)).toEqual([
      `Bearer ${KEY}`,
      'Bearer environment-key',
    ]);
  });

  test('is hidden whole when short, and counts as absent when damaged', () => {
    // Nine characters are below the limit of twelve, where showing seven and four would give the
    // whole key away.
    expect(reader().saveApiKey('short-key').maskedKey).toBe('…');
    fs.writeFileSync(keyFile(), 'damaged');
    expect(reader().status()).toMatchObject({ configured: false, maskedKey: '' });
  });

  test('never appears in a failure', async () => {
    reader().saveApiKey(KEY);
    // The service's own sentence quotes the key, and the worker must mask it before the failure
    // leaves its thread.
    service.willReply(failureReply(401, `Incorrect key ${KEY}.`));
    await expect(extract('ZIDA')).rejects.toThrow('Incorrect key sk-test…cdef.');

    // Trimming leaves a line break inside the key alone, and Node refuses such a header value.
    // Whatever message comes of that must not contain the key.
    reader().saveApiKey(`${KEY}\npasted by mistake`);
    await expect(extract('ZIDA')).rejects.toThrow(
      expect.objectContaining({ message: expect.not.stringContaining(KEY) }),
    );
  });
});

describe('reading a bill', () => {
  // Each number becomes one bill line with that confidence; no numbers make a bill without lines.
  const reading = (...confidences: number[]) => billReply({ lines: confidences.map((confidence) => ({ confidence })) });
  const failure = failureReply(500, 'Overloaded.');

  // AUTO is settled by the mean confidence, with 0.65 as the limit. The first case has 2.0 / 3 =
  // 0.67 and stays with the fast model; the second lies exactly on 0.65 and must stay too,
  // although 0.6 + 0.7 falls just short of 1.3 in floating point. A mean of 0.5 or an empty bill
  // brings in the deep model, whose answer is then kept however low its own confidence is.
  test.each([
    { choice: 'AUTO', replies: [reading(0.9, 0.7, 0.4)], asked: ['fast'], usedModel: 'fast', lines: 3 },
    { choice: 'AUTO', replies: [reading(0.6, 0.7)], asked: ['fast'], usedModel: 'fast', lines: 2 },
    {
      choice: 'AUTO',
      replies: [reading(0.5), reading(0.1, 0.1)],
      asked: ['fast', 'deep'],
      usedModel: 'deep',
      lines: 2,
    },
    { choice: 'AUTO', replies: [reading(0.5), failure], asked: ['fast', 'deep'], usedModel: 'fast', lines: 1 },
    { choice: 'AUTO', replies: [reading(), reading()], asked: ['fast', 'deep'], usedModel: 'deep', lines: 0 },
    { choice: 'AUTO', replies: [failure, reading(0.2)], asked: ['fast', 'deep'], usedModel: 'deep', lines: 1 },
    { choice: 'DEVER', replies: [failure, reading(0.2)], asked: ['deep', 'fast'], usedModel: 'fast', lines: 1 },
    { choice: 'ZIDA', replies: [reading(0.2)], asked: ['fast'], usedModel: 'fast', lines: 1 },
  ] as const)('$choice asks $asked and answers the $lines lines of $usedModel', async (scenario) => {
    service.willReply(...scenario.replies);
    const bill = await extract(scenario.choice);
    // The recorded requests prove the order of the models, and also that a trusted first reading
    // costs no second request.
    expect(service.requests.map(({ body }) => body.model)).toEqual(scenario.asked);
    expect([bill.usedModel, bill.lines.length]).toEqual([scenario.usedModel, scenario.lines]);
  });

  test('says when there is no connection', async () => {
    // Replaces the stub's address for this test, so neither model can be reached and the second
    // failure is the one reported.
    vi.stubEnv('OPENAI_BASE_URL', 'http://127.0.0.1:9');
    await expect(extract('AUTO')).rejects.toThrow('OpenAI cannot be reached. Check the internet connection');
  });

  test('sends the pages after a prompt that holds the first names of the catalogue', async () => {
    const answer = { supplierName: '', invoiceNumber: '7', purchaseDate: '', lines: [] };
    service.willReply({ status: 200, body: { output_text: JSON.stringify(answer) } });
    // Extensions in capitals and no mimeType: both must still be recognised by name.
    const files = [
      { ...PAGE, name: 'BILL.PDF' },
      { ...PAGE, name: 'back.PNG' },
    ];
    // The empty name must be dropped before the list is cut to 1000. Cut first, the list would end
    // at Product 999.
    const productNames = ['', ...Array.from({ length: 1200 }, (_, index) => `Product ${index + 1}`)];

    const bill = await reader().extract(files, productNames, ['Red', '', 'Blue'], ['M'], 'ZIDA');

    expect(bill).toEqual({ ...answer, usedModel: 'fast' });
    const content = [
      {
        type: 'input_text',
        text: expect.stringMatching(/Product 1000\n+Colour masters:\nRed, Blue\n+Size masters:\nM$/),
      },
      { type: 'input_file', filename: 'BILL.PDF', file_data: 'data:application/pdf;base64,AAAA' },
      { type: 'input_image', image_url: 'data:image/png;base64,AAAA', detail: 'high' },
    ];
    const format = { type: 'json_schema', name: 'ormida_purchase_bill', strict: true };
    // Only the listed members are compared, so the long schema inside the format need not be
    // repeated here.
    expect(service.requests).toMatchObject([
      { path: '/v1/responses', body: { input: [{ role: 'user', content }], text: { format } } },
    ]);
  });

  test('raises the failure of the last model tried', async () => {
    const invalid = 'OpenAI returned an invalid purchase extraction result. Please process the bill again.';
    // An undefined modelNames vanishes when the reply is written as JSON, so that line lacks a
    // required member. The empty message of the 502 makes the client fall back to the status code.
    const cases = [
      [failureReply(429, 'Slow down.'), 'Slow down.'],
      [billReply({ lines: [{ modelNames: undefined }] }), invalid],
      [failureReply(502, ''), 'OpenAI request failed (502).'],
      [outputReply(''), 'OpenAI returned no purchase extraction result.'],
      [outputReply('Sorry.'), invalid],
      [outputReply('{"supplierName":"Loom"}'), invalid],
    ] as const;
    for (const [reply, message] of cases) {
      // The fast model always gets "Overloaded." first, so a match proves that the deep model's
      // failure was raised instead.
      service.willReply(failure, reply);
      await expect(extract('AUTO')).rejects.toThrow(message);
    }
  });

  test('sends nothing without pages, with too many, or without a key', async () => {
    await expect(reader().extract([])).rejects.toThrow('At least one bill image or PDF is required.');
    // One page more than the limit of 20.
    await expect(reader().extract(Array(21).fill(PAGE))).rejects.toThrow(
      'A maximum of 20 bill pages can be processed at once.',
    );
    vi.stubEnv('OPENAI_API_KEY', '');
    expect(reader().status().hasKey).toBe(false);
    await expect(extract('AUTO')).rejects.toThrow('OpenAI is not configured.');
    expect(service.requests).toEqual([]);
  });
});
